#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace tavix {

// What the data codewords of a symbol say.
struct Pdf417Text {
  std::u16string Text;
  std::vector<int32_t> Values;  // the text as it stands in the symbol: bytes in whatever character set

  // Where the symbol belongs in a series of symbols, -1 where it does not say.
  int32_t SegmentIndex = -1;
  int32_t FileId = -1;
  int32_t SegmentCount = -1;
};

// Reads corrected data codewords, without the one that counts them and without check codewords. Codewords that no
// encoder writes are passed over.
Pdf417Text DecodePdf417Text(std::span<const int> codewords);

}  // namespace tavix
