#include "readers/linear/decoded_text.h"

#include <string>
#include <utility>

#include "readers/common/scan_context.h"
#include "symbology/symbologies.h"

namespace tavix {

bool TestsMandatoryCheck(const PatternScanLine& line) { return line.Context().GetCheckCharacterMode() != 2; }
bool TestsOptionalCheck(const PatternScanLine& line) { return line.Context().GetCheckCharacterMode() == 1; }

std::u16string ToCharacters(std::u16string_view values, std::u16string_view characters) {
  std::u16string text;
  for (char16_t value : values) text += characters[value];
  return text;
}

std::u16string ToDigits(std::u16string_view values) {
  std::u16string digits;
  for (char16_t value : values) digits += static_cast<char16_t>(u'0' + value % 10);
  return digits;
}

std::u16string ToDecimal(int number) {
  std::string digits = std::to_string(number);
  return std::u16string(digits.begin(), digits.end());
}

bool SplitCheckCharacters(DecodedText& decoded, BarCodeReadType type, size_t length) {
  if (decoded.Text.size() <= length) return false;
  std::u16string check = decoded.Text.substr(decoded.Text.size() - length);
  decoded.Text.resize(decoded.Text.size() - length);
  if (CheckDigitForReadType(type, decoded.Text) != check) return false;
  decoded.CheckSum = std::move(check);
  return true;
}

void ReportSymbol(PatternScanLine& line, const RowReading& reading, BarCodeReadType type, DecodedText decoded,
                  int row_number) {
  if (decoded.Text.empty()) return;
  ScanResult result(std::move(decoded.Text), type);
  result.CheckSum = std::move(decoded.CheckSum);
  result.StartIndex = reading.StartIndex;
  result.EndIndex = reading.EndIndex;
  result.Confidence = reading.Confidence;
  result.IsUnmistakable = reading.IsUnmistakable;
  result.RowNumber = row_number;
  line.AddResult(std::move(result));
}

}  // namespace tavix
