#pragma once

#include <cstdint>
#include <span>
#include <type_traits>

#include "base/stream.h"

namespace tavix {

// Writes little-endian numbers at the stream's position. The stream must outlive the writer.
class BinaryWriter {
 public:
  explicit BinaryWriter(Stream& stream) : stream_(stream) {}

  // The type is always named, so that the written width never depends on an expression: Write<uint16_t>(count).
  template <typename Number>
  requires std::is_arithmetic_v<Number>
  void Write(std::type_identity_t<Number> value) { stream_.Write(&value, sizeof value); }
  void WriteBytes(std::span<const uint8_t> bytes) { stream_.Write(bytes.data(), bytes.size()); }

 private:
  Stream& stream_;
};

}  // namespace tavix
