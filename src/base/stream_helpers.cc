#include "base/stream_helpers.h"

#include <algorithm>
#include <limits>

#include "base/exception.h"
#include "base/memory_stream.h"

namespace tavix {
namespace {

constexpr int64_t kMaxBytes = std::numeric_limits<int32_t>::max();

void RequireLength(int64_t length) {
  if (length > kMaxBytes) throw IOException("The stream is longer than 2147483647 bytes.");
}

}  // namespace

StreamBytes::StreamBytes(Stream& stream) {
  if (auto* memory = dynamic_cast<MemoryStream*>(&stream)) {
    bytes_ = memory->Bytes();
    return;
  }
  if (stream.CanSeek()) {
    RequireLength(stream.Length());
    int64_t position = stream.Position();
    stream.SetPosition(0);
    storage_ = StreamHelpers::ReadUpTo(stream, kMaxBytes + 1);
    stream.SetPosition(position);
  } else {
    storage_ = StreamHelpers::ReadUpTo(stream, kMaxBytes + 1);
  }
  RequireLength(static_cast<int64_t>(storage_.size()));
  bytes_ = storage_;
}

std::vector<uint8_t> StreamHelpers::ReadUpTo(Stream& stream, size_t count) {
  // The length is a hint only: devices and pipes have none.
  int64_t guess = 4096;
  if (stream.CanSeek()) guess = std::max(guess, stream.Length() - stream.Position() + 1);

  std::vector<uint8_t> bytes;
  size_t size = 0;
  while (size < count) {
    if (size == bytes.size()) bytes.resize(std::min(count, std::max(static_cast<size_t>(guess), 2 * size)));
    size_t read = stream.Read(bytes.data() + size, bytes.size() - size);
    if (read == 0) break;
    size += read;
  }
  bytes.resize(size);
  return bytes;
}

void StreamHelpers::AlignPosition(Stream& stream, int32_t alignment) {
  int64_t position = (stream.Position() + alignment - 1) / alignment * alignment;
  if (stream.Length() < position) stream.SetLength(position);
  stream.SetPosition(position);
}

}  // namespace tavix
