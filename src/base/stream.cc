#include "base/stream.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <limits>

#include "base/exception.h"

namespace tavix {
namespace {

constexpr int64_t kMaxMemoryLength = std::numeric_limits<int32_t>::max();
constexpr int32_t kCopyBufferSize = 81920;

[[noreturn]] void ThrowClosed() { throw ObjectDisposedException("The stream is closed."); }

[[noreturn]] void ThrowFileFault(const std::string& path, const char* doing) {
  throw IOException("Cannot " + std::string(doing) + " the file '" + path + "': " + std::strerror(errno) + ".");
}

void RequireLength(int64_t value, const char* name) {
  if (value < 0 || value > kMaxMemoryLength) {
    throw ArgumentOutOfRangeException(std::string(name) + " " + std::to_string(value) +
                                      " lies outside 0 to 2147483647.");
  }
}

int64_t StartOfSeek(const Stream& stream, SeekOrigin origin) {
  switch (origin) {
    case SeekOrigin::Begin:
      return 0;
    case SeekOrigin::Current:
      return stream.Position();
    case SeekOrigin::End:
      return stream.Length();
  }
  throw ArgumentException("The seek origin " + std::to_string(static_cast<int>(origin)) + " is unknown.");
}

class NullStreamClass : public Stream {
 public:
  bool CanRead() const override { return true; }
  bool CanSeek() const override { return true; }
  bool CanWrite() const override { return true; }
  int64_t Length() const override { return 0; }
  int64_t Position() const override { return 0; }
  void SetPosition(int64_t) override {}
  int64_t Seek(int64_t, SeekOrigin) override { return 0; }
  void SetLength(int64_t) override {}
  size_t Read(void*, size_t) override { return 0; }
  void Write(const void*, size_t) override {}
  void Flush() override {}
  void Close() override {}
  void CopyTo(Stream&, int32_t) override {}
  void TestCopyTo(const Stream&, int32_t) const override {}
};

}  // namespace

int Stream::ReadByte() {
  uint8_t value;
  return Read(&value, 1) == 1 ? value : -1;
}

void Stream::TestCopyTo(const Stream& destination, int32_t buffer_size) const {
  if (buffer_size <= 0) {
    throw ArgumentOutOfRangeException("The copy buffer size " + std::to_string(buffer_size) + " is not positive.");
  }
  if (!destination.CanWrite()) {
    if (!destination.CanRead()) ThrowClosed();
    throw NotSupportedException("The destination stream cannot be written.");
  }
  if (!CanRead()) {
    if (!CanWrite()) ThrowClosed();
    throw NotSupportedException("The source stream cannot be read.");
  }
}

void Stream::CopyTo(Stream& destination, int32_t buffer_size) {
  TestCopyTo(destination, buffer_size);
  std::vector<uint8_t> buffer(buffer_size);
  while (size_t count = Read(buffer.data(), buffer.size())) destination.Write(buffer.data(), count);
}

void Stream::CopyTo(Stream& destination) {
  int32_t buffer_size = kCopyBufferSize;
  if (CanSeek()) {
    int64_t left = Length() - Position();
    if (left < buffer_size) buffer_size = left > 0 ? static_cast<int32_t>(left) : 1;
  }
  CopyTo(destination, buffer_size);
}

MemoryStream::MemoryStream(std::span<const uint8_t> fixed_bytes)
    : MemoryStream(std::vector<uint8_t>(fixed_bytes.begin(), fixed_bytes.end())) {}

MemoryStream::MemoryStream(std::vector<uint8_t> fixed_bytes)
    : bytes_(std::move(fixed_bytes)), capacity_(static_cast<int64_t>(bytes_.size())) {}

void MemoryStream::RequireOpen() const {
  if (!open_) ThrowClosed();
}

int64_t MemoryStream::Length() const {
  RequireOpen();
  return static_cast<int64_t>(bytes_.size());
}

int64_t MemoryStream::Position() const {
  RequireOpen();
  return position_;
}

void MemoryStream::SetPosition(int64_t position) {
  RequireLength(position, "The stream position");
  RequireOpen();
  position_ = position;
}

int64_t MemoryStream::Seek(int64_t offset, SeekOrigin origin) {
  RequireOpen();
  if (offset > kMaxMemoryLength) {
    throw ArgumentOutOfRangeException("The seek offset " + std::to_string(offset) + " is above 2147483647.");
  }
  const int64_t start = StartOfSeek(*this, origin);
  if (offset < -start || start + offset > kMaxMemoryLength) {
    throw IOException("A seek by " + std::to_string(offset) + " leaves the stream.");
  }
  return position_ = start + offset;
}

void MemoryStream::SetLength(int64_t length) {
  RequireLength(length, "The stream length");
  if (!open_) throw NotSupportedException("The stream is closed and cannot be written.");
  if (capacity_ >= 0 && length > capacity_) {
    throw NotSupportedException("The stream holds at most " + std::to_string(capacity_) + " bytes.");
  }
  bytes_.resize(length);
  position_ = std::min(position_, length);
}

size_t MemoryStream::Read(void* data, size_t size) {
  RequireOpen();
  int64_t left = static_cast<int64_t>(bytes_.size()) - position_;
  if (left <= 0 || size == 0) return 0;
  size_t count = std::min(size, static_cast<size_t>(left));
  std::memcpy(data, bytes_.data() + position_, count);
  position_ += static_cast<int64_t>(count);
  return count;
}

void MemoryStream::Write(const void* data, size_t size) {
  RequireOpen();
  if (size == 0) return;
  if (size > static_cast<size_t>(kMaxMemoryLength - position_)) {
    throw IOException("The stream would be longer than 2147483647 bytes.");
  }
  int64_t end = position_ + static_cast<int64_t>(size);
  if (end > static_cast<int64_t>(bytes_.size())) {
    if (capacity_ >= 0 && end > capacity_) {
      throw NotSupportedException("The stream holds at most " + std::to_string(capacity_) + " bytes.");
    }
    bytes_.resize(end);
  }
  std::memcpy(bytes_.data() + position_, data, size);
  position_ = end;
}

void MemoryStream::Close() {
  open_ = false;
  bytes_ = {};
}

void MemoryStream::CopyTo(Stream& destination, int32_t buffer_size) {
  TestCopyTo(destination, buffer_size);
  if (position_ >= static_cast<int64_t>(bytes_.size())) return;
  // All at once; from a copy, because the destination may be this very stream.
  std::vector<uint8_t> rest(bytes_.begin() + position_, bytes_.end());
  position_ += static_cast<int64_t>(rest.size());
  destination.Write(rest.data(), rest.size());
}

std::span<const uint8_t> MemoryStream::Bytes() const {
  RequireOpen();
  return bytes_;
}

FileStream::FileStream(const std::string& path, FileMode mode) : path_(path), writable_(mode != FileMode::Read) {
  file_ = ::open(path.c_str(), (writable_ ? O_RDWR | O_CREAT : O_RDONLY) | O_CLOEXEC, 0666);
  if (file_ < 0) ThrowFileFault(path, "open");
  struct stat status;
  bool usable = ::fstat(file_, &status) == 0;
  if (usable && S_ISDIR(status.st_mode)) {
    usable = false;
    errno = EISDIR;
  }
  // Two writers of one file would mix their bytes: the second is refused. Readers take no lock, and some file systems
  // have none.
  if (usable && writable_) usable = ::flock(file_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
  if (!usable) {
    int fault = errno;
    ::close(file_);
    errno = fault;
    ThrowFileFault(path, "open");
  }
  seekable_ = ::lseek(file_, 0, SEEK_CUR) >= 0;
}

FileStream::~FileStream() {
  try {
    Close();
  } catch (const IOException&) {
    // Nobody is left to hear of it; callers who must know call Close or Flush themselves.
  }
}

void FileStream::RequireOpen() const {
  if (file_ < 0) ThrowClosed();
}

// Writes what is pending and forgets what was read ahead: the buffer is empty afterwards.
void FileStream::FlushBuffer() {
  if (pending_) {
    pending_ = false;
    int64_t offset = position_ - static_cast<int64_t>(buffer_.size());
    for (size_t done = 0; done < buffer_.size();) {
      const uint8_t* data = buffer_.data() + done;
      ssize_t count = seekable_ ? ::pwrite(file_, data, buffer_.size() - done, offset + static_cast<int64_t>(done))
                                : ::write(file_, data, buffer_.size() - done);
      if (count < 0 && errno == EINTR) continue;
      if (count <= 0) {
        buffer_.clear();
        ThrowFileFault(path_, "write");
      }
      done += static_cast<size_t>(count);
    }
  }
  buffer_.clear();
  read_index_ = 0;
}

int64_t FileStream::Length() const {
  RequireOpen();
  struct stat status;
  if (::fstat(file_, &status) != 0) ThrowFileFault(path_, "measure");
  return pending_ ? std::max<int64_t>(status.st_size, position_) : status.st_size;
}

int64_t FileStream::Position() const {
  RequireOpen();
  return position_;
}

void FileStream::SetPosition(int64_t position) {
  RequireOpen();
  if (position < 0) {
    throw ArgumentOutOfRangeException("The stream position " + std::to_string(position) + " is negative.");
  }
  if (!seekable_) throw NotSupportedException("'" + path_ + "' cannot be read out of order.");
  FlushBuffer();
  position_ = position;
}

int64_t FileStream::Seek(int64_t offset, SeekOrigin origin) {
  RequireOpen();
  const int64_t start = StartOfSeek(*this, origin);
  if (offset < -start || offset > std::numeric_limits<int64_t>::max() - start) {
    throw IOException("A seek by " + std::to_string(offset) + " leaves the file '" + path_ + "'.");
  }
  SetPosition(start + offset);
  return position_;
}

void FileStream::SetLength(int64_t length) {
  RequireOpen();
  if (length < 0) {
    throw ArgumentOutOfRangeException("The stream length " + std::to_string(length) + " is negative.");
  }
  if (!writable_) throw NotSupportedException("The file '" + path_ + "' is open for reading only.");
  FlushBuffer();
  if (::ftruncate(file_, length) != 0) ThrowFileFault(path_, "resize");
  position_ = std::min(position_, length);
}

size_t FileStream::Read(void* data, size_t size) {
  RequireOpen();
  if (pending_) FlushBuffer();
  if (size == 0) return 0;
  if (read_index_ < buffer_.size()) {
    size_t count = std::min(size, buffer_.size() - read_index_);
    std::memcpy(data, buffer_.data() + read_index_, count);
    read_index_ += count;
    position_ += static_cast<int64_t>(count);
    return count;
  }
  // Large requests go past the buffer.
  bool direct = size >= kBufferSize;
  read_index_ = 0;
  if (direct) {
    buffer_.clear();
  } else {
    buffer_.resize(kBufferSize);
  }
  void* target = direct ? data : buffer_.data();
  size_t wanted = direct ? size : kBufferSize;
  ssize_t count;
  do {
    count = seekable_ ? ::pread(file_, target, wanted, position_) : ::read(file_, target, wanted);
  } while (count < 0 && errno == EINTR);
  if (count < 0) {
    buffer_.clear();
    ThrowFileFault(path_, "read");
  }
  if (direct) {
    position_ += count;
    return static_cast<size_t>(count);
  }
  buffer_.resize(static_cast<size_t>(count));
  return count > 0 ? Read(data, size) : 0;
}

void FileStream::Write(const void* data, size_t size) {
  RequireOpen();
  if (!writable_) throw NotSupportedException("The file '" + path_ + "' is open for reading only.");
  if (!pending_) FlushBuffer();
  const uint8_t* bytes = static_cast<const uint8_t*>(data);
  buffer_.insert(buffer_.end(), bytes, bytes + size);
  position_ += static_cast<int64_t>(size);
  pending_ = true;
  if (buffer_.size() >= kBufferSize) FlushBuffer();
}

void FileStream::Flush() {
  RequireOpen();
  if (pending_) FlushBuffer();
}

void FileStream::Close() {
  if (file_ < 0) return;
  // The file is closed in any case; what could not be written is reported.
  struct Closer {
    int& file;
    ~Closer() {
      ::close(file);
      file = -1;
    }
  } closer{file_};
  if (pending_) FlushBuffer();
}

std::shared_ptr<Stream> NullStream() {
  static const std::shared_ptr<Stream> stream = std::make_shared<NullStreamClass>();
  return stream;
}

}  // namespace tavix
