#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace tavix {

enum class SeekOrigin { Begin = 0, Current = 1, End = 2 };

// A sequence of bytes with a current position. Streams take no locks: one thread at a time uses a stream.
// A closed stream answers CanRead, CanSeek and CanWrite with false and refuses nearly everything else
// (ObjectDisposedException).
class Stream {
 public:
  virtual ~Stream() = default;
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;

  virtual bool CanRead() const = 0;
  virtual bool CanSeek() const = 0;
  virtual bool CanWrite() const = 0;
  virtual int64_t Length() const = 0;
  virtual int64_t Position() const = 0;
  virtual void SetPosition(int64_t position) = 0;
  // Returns the new position.
  virtual int64_t Seek(int64_t offset, SeekOrigin origin) = 0;
  virtual void SetLength(int64_t length) = 0;
  // Reads at most `size` bytes and returns how many came; 0 at the end only.
  virtual size_t Read(void* data, size_t size) = 0;
  virtual void Write(const void* data, size_t size) = 0;
  virtual void Flush() = 0;
  virtual void Close() = 0;

  // The next byte, or -1 at the end.
  int ReadByte();
  void WriteByte(uint8_t value) { Write(&value, 1); }

  // Copies from the current position to the end, in blocks of at most `buffer_size` bytes.
  virtual void CopyTo(Stream& destination, int32_t buffer_size);
  // The same with the block size that fits the bytes left.
  void CopyTo(Stream& destination);
  // Throws what CopyTo throws before it copies anything.
  virtual void TestCopyTo(const Stream& destination, int32_t buffer_size) const;

 protected:
  Stream() = default;
};

// Bytes in memory. Expandable streams grow as they are written; fixed ones hold a copy of the caller's bytes, whose
// count they never exceed.
class MemoryStream : public Stream {
 public:
  MemoryStream() = default;
  explicit MemoryStream(std::span<const uint8_t> fixed_bytes);
  explicit MemoryStream(std::vector<uint8_t> fixed_bytes);

  bool CanRead() const override { return open_; }
  bool CanSeek() const override { return open_; }
  bool CanWrite() const override { return open_; }
  int64_t Length() const override;
  int64_t Position() const override;
  void SetPosition(int64_t position) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  void SetLength(int64_t length) override;
  size_t Read(void* data, size_t size) override;
  void Write(const void* data, size_t size) override;
  void Flush() override {}
  void Close() override;
  using Stream::CopyTo;
  void CopyTo(Stream& destination, int32_t buffer_size) override;

  // All bytes, wherever the position is. Valid until the stream is written or closed.
  std::span<const uint8_t> Bytes() const;

 private:
  void RequireOpen() const;

  std::vector<uint8_t> bytes_;
  int64_t position_ = 0;
  int64_t capacity_ = -1;  // -1: expandable
  bool open_ = true;
};

enum class FileMode {
  Read,         // an existing file, for reading only
  OpenOrCreate  // for reading and writing; what the file holds stays, other writers are kept out
};

class FileStream : public Stream {
 public:
  // Throws IOException, which names the path, when the file cannot be opened.
  FileStream(const std::string& path, FileMode mode);
  ~FileStream() override;

  bool CanRead() const override { return file_ >= 0; }
  bool CanSeek() const override { return file_ >= 0 && seekable_; }
  bool CanWrite() const override { return file_ >= 0 && writable_; }
  int64_t Length() const override;
  int64_t Position() const override;
  void SetPosition(int64_t position) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  void SetLength(int64_t length) override;
  size_t Read(void* data, size_t size) override;
  void Write(const void* data, size_t size) override;
  void Flush() override;
  void Close() override;

 private:
  void RequireOpen() const;
  void FlushBuffer();

  // The buffer holds either bytes read ahead of the caller or, while `pending_`, bytes still to be written.
  static constexpr size_t kBufferSize = 4096;
  std::string path_;
  int file_ = -1;
  bool seekable_ = true;
  bool writable_ = false;
  int64_t position_ = 0;  // the caller's
  std::vector<uint8_t> buffer_;
  size_t read_index_ = 0;
  bool pending_ = false;
};

// Always empty, swallows what is written, never closed: one for the whole process.
std::shared_ptr<Stream> NullStream();

}  // namespace tavix
