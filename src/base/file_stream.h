#pragma once

#include <unistd.h>

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "base/stream.h"

namespace tavix {

enum class FileMode {
  Read,         // an existing file, for reading only; no device and no pipe
  OpenOrCreate  // for reading and writing; what the file holds stays, other writers are kept out
};

// Writes are gathered. When one of them can't reach the file, the call that tries it fails, and so do Flush and Close
// from then on: the file is incomplete.
class FileStream : public Stream {
 public:
  // Throws IOException, which names the path, when the file cannot be opened.
  FileStream(const std::string& path, FileMode mode);
  ~FileStream() override;

  // A pipe never ends for a stream that could write to it: to read from one would wait for ever.
  bool CanRead() const override { return file_ >= 0 && !is_pipe_; }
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
  void RequireNothingLost() const;

  // The buffer holds either bytes read ahead of the caller or, while `pending_`, bytes still to be written.
  static constexpr size_t kBufferSize = 4096;
  std::string path_;
  int file_ = -1;
  // Processes forked from this one hold the file open, and with it the lock, for as long as they live: the lock is for
  // the owner to take away.
  pid_t owner_ = ::getpid();
  bool seekable_ = true;
  bool is_pipe_ = false;
  bool writable_ = false;
  int64_t position_ = 0;  // the caller's
  std::vector<uint8_t> buffer_;
  size_t read_index_ = 0;
  bool pending_ = false;
  int write_fault_ = 0;  // the error number of the first write that failed
};

}  // namespace tavix
