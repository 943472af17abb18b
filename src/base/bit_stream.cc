#include "base/bit_stream.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/exception.h"

namespace tavix {

BitStream::BitStream(std::vector<uint8_t> bytes)
    : bytes_(std::move(bytes)), bit_count_(static_cast<int>(bytes_.size()) * 8) {}

BitStream::BitStream(std::vector<uint8_t> bytes, int bit_count) : BitStream(std::move(bytes)) {
  if (bit_count < 0 || bit_count > bit_count_) {
    throw ArgumentOutOfRangeException(std::to_string(bytes_.size()) + " bytes don't hold " + std::to_string(bit_count) +
                                      " bits.");
  }
  bit_count_ = bit_count;
}

uint32_t BitStream::ReadBits(int count) {
  uint32_t value = PeekBits(count);
  position_ += std::min(count, AvailableBits());
  return value;
}

uint32_t BitStream::PeekBits(int count) const {
  uint32_t value = 0;
  int end = position_ + std::min(count, AvailableBits());
  for (int i = position_; i < end; ++i) value = value << 1 | (bytes_[i / 8] >> (7 - i % 8) & 1);
  return value;
}

void BitStream::WriteBits(uint32_t value, int count) {
  for (int i = count - 1; i >= 0; --i, ++bit_count_) {
    const size_t index = bit_count_ / 8;
    if (index == bytes_.size()) bytes_.push_back(0);
    const int place = 7 - bit_count_ % 8;
    // Behind the last bit, the last byte may hold anything.
    bytes_[index] = static_cast<uint8_t>((bytes_[index] & ~(1 << place)) | (value >> i & 1) << place);
  }
}

namespace BitPacking {

std::vector<int32_t> PackToInts(std::span<const uint8_t> bits, int group_size) {
  std::vector<int32_t> numbers((bits.size() + group_size - 1) / group_size);
  for (size_t i = 0; i < bits.size(); ++i) {
    numbers[i / group_size] |= (bits[i] & 1) << (group_size - 1 - i % group_size);
  }
  return numbers;
}

std::vector<uint8_t> PackToBytes(std::span<const uint8_t> bits) {
  std::vector<int32_t> numbers = PackToInts(bits, 8);
  return {numbers.begin(), numbers.end()};
}

std::vector<uint8_t> ToBits(uint32_t value, int count) {
  std::vector<uint8_t> bits(count);
  for (int i = 0; i < count; ++i) bits[i] = value >> (count - 1 - i) & 1;
  return bits;
}

}  // namespace BitPacking
}  // namespace tavix
