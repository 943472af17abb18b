#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "readers/common/pattern_scan_line.h"
#include "readers/linear/line_readings.h"

namespace tavix {

// What the readers of all linear types do alike. Each is a function that reads one scan line for one type:
//   for every reading of its symbology: values to text, test the check characters, report.
// A reading that fails on the way is left out without a word.

// Which check characters the scan tests: those that a symbology always has, and those that it may have.
bool TestsMandatoryCheck(const PatternScanLine& line);
bool TestsOptionalCheck(const PatternScanLine& line);

// The text of values that are places in a list of characters, and of those that are digits; EAN digits of set B have
// the values 10 to 19.
std::u16string ToCharacters(std::u16string_view values, std::u16string_view characters);
std::u16string ToDigits(std::u16string_view values);
std::u16string ToDecimal(int number);

struct DecodedText {
  std::u16string Text;
  std::optional<std::u16string> CheckSum;
};

// Moves the last `length` characters of the text to CheckSum when they are the check characters that `type` gives the
// others. False when they are not, or there is no other character.
bool SplitCheckCharacters(DecodedText& decoded, BarCodeReadType type, size_t length = 1);

// `row_number`: for symbols whose rows are read one by one.
void ReportSymbol(PatternScanLine& line, const RowReading& reading, BarCodeReadType type, DecodedText decoded,
                  int row_number = -1);

}  // namespace tavix
