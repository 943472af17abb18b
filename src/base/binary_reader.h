#pragma once

#include <bit>
#include <cstdint>
#include <string>
#include <type_traits>
#include <vector>

#include "base/stream.h"

namespace tavix {

static_assert(std::endian::native == std::endian::little, "binary readers and writers copy numbers as they lie");

// Reads little-endian numbers from the stream's position on. Whatever the stream ends before throws
// EndOfStreamException. The stream must outlive the reader.
class BinaryReader {
 public:
  explicit BinaryReader(Stream& stream) : stream_(stream) {}

  template <typename Number>
  requires std::is_arithmetic_v<Number> Number Read() {
    Number value;
    ReadInto(&value, sizeof value);
    return value;
  }
  uint8_t ReadByte() { return Read<uint8_t>(); }
  int16_t ReadInt16() { return Read<int16_t>(); }
  uint16_t ReadUInt16() { return Read<uint16_t>(); }
  int32_t ReadInt32() { return Read<int32_t>(); }
  uint32_t ReadUInt32() { return Read<uint32_t>(); }
  float ReadSingle() { return Read<float>(); }

  uint32_t ReadUInt24BigEndian();

  // Exactly `count` bytes. The memory is asked for only when the stream has them.
  std::vector<uint8_t> ReadBytes(size_t count);
  // The same as text, one character a byte.
  std::string ReadByteChars(size_t count);
  void ReadInto(void* data, size_t size);

 private:
  void RequireBytes(size_t count) const;

  Stream& stream_;
};

}  // namespace tavix
