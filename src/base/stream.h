#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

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

  [[noreturn]] static void ThrowClosed();
  // The position that an offset counts from.
  int64_t StartOfSeek(SeekOrigin origin) const;
};

// Always empty, swallows what is written, never closed: one for the whole process.
std::shared_ptr<Stream> NullStream();

}  // namespace tavix
