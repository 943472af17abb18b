#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/exception.h"

namespace tavix {

// A fixed number of bits, 32 to a word, the first bit lowest: one row of modules.
class BitList {
 public:
  explicit BitList(int length, bool value = false) : length_(length) {
    if (length < 0) throw ArgumentOutOfRangeException("A list cannot have " + std::to_string(length) + " bits.");
    words_.assign((static_cast<size_t>(length) + 31) / 32, value ? ~uint32_t{0} : 0);
  }

  int Count() const { return length_; }

  bool Get(int index) const {
    CheckIndex(index);
    return words_[index / 32] >> index % 32 & 1;
  }

  void Set(int index, bool value) {
    CheckIndex(index);
    const uint32_t mask = uint32_t{1} << index % 32;
    uint32_t& word = words_[index / 32];
    word = value ? word | mask : word & ~mask;
  }

  // The words as they are. Behind the last bit they hold the value that the list began with.
  const std::vector<uint32_t>& Words() const { return words_; }

  // The same, eight bits to a byte and the first bit lowest, for as many bytes as the bits need.
  std::vector<uint8_t> ToBytes() const {
    std::vector<uint8_t> bytes((static_cast<size_t>(length_) + 7) / 8);
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<uint8_t>(words_[i / 4] >> i % 4 * 8);
    return bytes;
  }

  std::vector<bool> ToBooleans() const {
    std::vector<bool> bits(length_);
    for (int i = 0; i < length_; ++i) bits[i] = Get(i);
    return bits;
  }

 private:
  void CheckIndex(int index) const {
    if (index < 0 || index >= length_) {
      throw ArgumentOutOfRangeException("Bit " + std::to_string(index) + " of a list of " + std::to_string(length_) +
                                        ".");
    }
  }

  int length_;
  std::vector<uint32_t> words_;
};

}  // namespace tavix
