#pragma once

#include <memory>
#include <string>
#include <vector>

namespace tavix {

using BitArray = std::vector<bool>;
using BitArrays = std::vector<std::shared_ptr<BitArray>>;

// Rows of bits from texts of "0" and "1".
struct BitArrayHelper {
  // ArgumentException names the first other character.
  static BitArray ToBitArray(const std::u16string& text);

  // Take the first or last array out. IndexOutOfRangeException when there is none.
  static std::shared_ptr<BitArray> PopFront(BitArrays& arrays);
  static std::shared_ptr<BitArray> PopBack(BitArrays& arrays);
};

}  // namespace tavix
