#include "values/bit_array_helper.h"

#include "base/exception.h"
#include "base/utf.h"

namespace tavix {
namespace {

std::shared_ptr<BitArray> Take(BitArrays& arrays, bool first) {
  if (arrays.empty()) throw IndexOutOfRangeException("There is no bit array left to take out.");
  auto taken = first ? arrays.begin() : arrays.end() - 1;
  std::shared_ptr<BitArray> array = *taken;
  arrays.erase(taken);
  return array;
}

}  // namespace

BitArray BitArrayHelper::ToBitArray(const std::u16string& text) {
  BitArray bits;
  bits.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != u'0' && text[i] != u'1') {
      throw ArgumentException("The character '" + Utf16ToUtf8(text.substr(i, 1)) + "' at position " +
                              std::to_string(i) + " is neither 0 nor 1.");
    }
    bits.push_back(text[i] == u'1');
  }
  return bits;
}

std::shared_ptr<BitArray> BitArrayHelper::PopFront(BitArrays& arrays) { return Take(arrays, true); }
std::shared_ptr<BitArray> BitArrayHelper::PopBack(BitArrays& arrays) { return Take(arrays, false); }

}  // namespace tavix
