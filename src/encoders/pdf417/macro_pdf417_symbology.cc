#include "encoders/pdf417/macro_pdf417_symbology.h"

#include "symbology/pdf417_text_tables.h"

namespace tavix {
namespace {

constexpr int kMaxSegmentIndex = 99998;

// Five decimal digits, leading zeros included, as digits are always written: with a 1 in front, to the base of 900.
void AppendFiveDigits(std::vector<int>& codewords, int number) {
  codewords.push_back((100000 + number) / 900);
  codewords.push_back((100000 + number) % 900);
}

// Three decimal digits to a codeword. 899 means: and the next one.
void AppendFileId(std::vector<int>& codewords, int file) {
  int unit = 1;
  while (file / unit >= 1000) unit *= 1000;
  for (; unit > 0; unit /= 1000) {
    int digits = file / unit % 1000;
    if (digits >= 899) {
      codewords.push_back(899);
      digits -= 899;
    }
    codewords.push_back(digits);
  }
}

}  // namespace

std::vector<int> MacroPdf417Symbology::GetMacroControlBlock() const {
  const int file = Context().MacroFileIndex;
  const int segment = Context().MacroSegmentIndex;
  if (file < 0 || segment < 0 || segment > kMaxSegmentIndex) return {};

  std::vector<int> codewords = {kPdf417MacroBlock};
  AppendFiveDigits(codewords, segment);
  AppendFileId(codewords, file);
  if (const int count = Context().MacroSegmentCount; count > 0) {
    codewords.insert(codewords.end(), {kPdf417MacroField, kPdf417MacroSegmentCount});
    AppendFiveDigits(codewords, count);
  }
  codewords.push_back(kPdf417EndOfMacroBlock);
  return codewords;
}

}  // namespace tavix
