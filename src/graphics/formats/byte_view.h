#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>

namespace tavix {

// Numbers inside a file's bytes. Whatever lies beyond the end reads as 0, so that headers need no check a field.
class ByteView {
 public:
  explicit ByteView(std::span<const uint8_t> bytes) : bytes_(bytes) {}

  size_t Size() const { return bytes_.size(); }
  uint8_t U8(size_t at) const { return at < bytes_.size() ? bytes_[at] : 0; }
  uint16_t Little16(size_t at) const { return static_cast<uint16_t>(U8(at) | U8(at + 1) << 8); }
  uint32_t Little32(size_t at) const { return Little16(at) | uint32_t{Little16(at + 2)} << 16; }
  uint16_t Big16(size_t at) const { return static_cast<uint16_t>(U8(at) << 8 | U8(at + 1)); }
  uint32_t Big32(size_t at) const { return uint32_t{Big16(at)} << 16 | Big16(at + 2); }

  // The bytes from `at` on, at most `size`; none when it lies beyond the end.
  std::span<const uint8_t> From(size_t at, size_t size = std::dynamic_extent) const {
    std::span<const uint8_t> rest = bytes_.subspan(std::min(at, bytes_.size()));
    return rest.first(std::min(size, rest.size()));
  }

 private:
  std::span<const uint8_t> bytes_;
};

}  // namespace tavix
