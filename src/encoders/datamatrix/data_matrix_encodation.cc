#include "encoders/datamatrix/data_matrix_encodation.h"

#include "base/digits.h"
#include "base/function_characters.h"

namespace tavix {
namespace {

constexpr int kPad = 129;
constexpr int kFirstDigitPair = 130;
constexpr int kLatchToBase256 = 231;
constexpr int kFnc1Codeword = 232;

// Pads and bytes are disturbed by their place in the symbol, from 1, so that equal ones make no regular pattern.
constexpr int DisturbPad(int place) {
  const int codeword = kPad + 149 * place % 253 + 1;
  return codeword > 254 ? codeword - 254 : codeword;
}
constexpr int DisturbByte(int byte, int place) { return (byte + 149 * place % 255 + 1) % 256; }

}  // namespace

std::vector<int> EncodeDataMatrixAscii(std::u16string_view text) {
  std::vector<int> codewords;
  codewords.reserve(text.size());
  for (size_t i = 0; i < text.size(); ++i) {
    if (i + 1 < text.size() && IsDigit(text[i]) && IsDigit(text[i + 1])) {
      codewords.push_back(kFirstDigitPair + 10 * (text[i] - u'0') + text[i + 1] - u'0');
      ++i;
    } else {
      codewords.push_back(text[i] == kFnc1 ? kFnc1Codeword : text[i] + 1);
    }
  }
  return codewords;
}

// The latch, the length in one or two codewords, the bytes. A length of 0 stands for "up to the end of the symbol" and
// saves a codeword. That is made use of from 1302 bytes on, where the next symbol is much larger or there is none.
size_t DataMatrixBase256Length(size_t length) { return length + (length < 250 || length >= 1302 ? 2 : 3); }

std::vector<int> EncodeDataMatrixBase256(std::u16string_view bytes, int capacity) {
  const int length = static_cast<int>(bytes.size());
  std::vector<int> codewords = {kLatchToBase256};
  codewords.reserve(capacity);
  if (length < 250 && length + 2 <= capacity) {
    codewords.push_back(length);
  } else if (length + 3 <= capacity) {
    codewords.push_back(length / 250 + 249);
    codewords.push_back(length % 250);
  } else {
    codewords.push_back(0);
  }
  codewords.insert(codewords.end(), bytes.begin(), bytes.end());
  for (size_t i = 1; i < codewords.size(); ++i) codewords[i] = DisturbByte(codewords[i], static_cast<int>(i) + 1);
  return codewords;
}

void PadDataMatrixCodewords(std::vector<int>& codewords, int capacity) {
  const int first = static_cast<int>(codewords.size());
  for (int i = first; i < capacity; ++i) codewords.push_back(i == first ? kPad : DisturbPad(i + 1));
}

}  // namespace tavix
