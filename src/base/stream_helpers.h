#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/stream.h"

namespace tavix {

// All bytes of a stream, wherever its position is; the position stays. The bytes of a memory stream are looked at where
// they lie, others are read. Valid until the stream is written or closed.
class StreamBytes {
 public:
  // Throws IOException when the stream is longer than 2147483647 bytes.
  explicit StreamBytes(Stream& stream);
  StreamBytes(const StreamBytes&) = delete;
  StreamBytes& operator=(const StreamBytes&) = delete;

  std::span<const uint8_t> Get() const { return bytes_; }

 private:
  std::vector<uint8_t> storage_;
  std::span<const uint8_t> bytes_;
};

class StreamHelpers {
 public:
  // Reads until `count` bytes have come or the stream ends, however few each read delivers.
  static std::vector<uint8_t> ReadUpTo(Stream& stream, size_t count);

  // Moves the position up to the next multiple of `alignment`; a shorter stream is extended with zeros.
  static void AlignPosition(Stream& stream, int32_t alignment);
};

}  // namespace tavix
