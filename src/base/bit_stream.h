#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace tavix {

// Reads numbers of any width from the codewords of a symbol, most significant bit first.
class BitStream {
 public:
  explicit BitStream(std::vector<uint8_t> bytes = {});
  // For data that ends inside its last byte. Throws ArgumentOutOfRangeException when the bytes hold fewer bits.
  BitStream(std::vector<uint8_t> bytes, int bit_count);

  // The bits not read yet; trailing zeros count.
  int AvailableBits() const { return bit_count_ - position_; }
  // The index of the byte in which the next bit lies.
  int BytePosition() const { return position_ / 8; }

  // The next `count` bits, at most 32, as a number; when fewer are left, the number that these make.
  uint32_t ReadBits(int count);
  uint32_t PeekBits(int count) const;

  // Adds the lowest `count` bits of a number, at most 32, behind the last bit.
  void WriteBits(uint32_t value, int count);

 private:
  std::vector<uint8_t> bytes_;
  int bit_count_;
  int position_ = 0;
};

// Between numbers and lists of single bits, one byte of 0 or 1 each, most significant first.
namespace BitPacking {

// One number for each group of `group_size` bits, at most 31. The bits of a last, shorter group keep their high places:
// 1, 0 in groups of 3 make 4.
std::vector<int32_t> PackToInts(std::span<const uint8_t> bits, int group_size);
// The same in groups of 8.
std::vector<uint8_t> PackToBytes(std::span<const uint8_t> bits);
// The lowest `count` bits of a number.
std::vector<uint8_t> ToBits(uint32_t value, int count);

}  // namespace BitPacking
}  // namespace tavix
