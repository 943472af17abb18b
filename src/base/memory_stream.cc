#include "base/memory_stream.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <string>
#include <utility>

#include "base/exception.h"

namespace tavix {
namespace {

constexpr int64_t kMaxMemoryLength = std::numeric_limits<int32_t>::max();

void RequireLength(int64_t value, const char* name) {
  if (value < 0 || value > kMaxMemoryLength) {
    throw ArgumentOutOfRangeException(std::string(name) + " " + std::to_string(value) +
                                      " lies outside 0 to 2147483647.");
  }
}

}  // namespace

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
  const int64_t start = StartOfSeek(origin);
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

}  // namespace tavix
