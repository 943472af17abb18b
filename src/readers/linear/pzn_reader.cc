#include "readers/linear/pzn_reader.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "base/digits.h"
#include "readers/linear/code39_reader.h"

namespace tavix {
namespace {

constexpr std::u16string_view kPrefix = u"PZN-";

// A hyphen and the eight digits of the present form, or the seven of the old one, which also stand alone.
bool HasPznForm(std::u16string_view digits, bool has_hyphen) {
  return (digits.size() == 7 || (digits.size() == 8 && has_hyphen)) &&
         std::all_of(digits.begin(), digits.end(), IsDigit);
}

}  // namespace

void ReadPzn(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, Code39Definition())) {
    DecodedText decoded{ToCode39Text(reading), {}};
    const bool has_hyphen = decoded.Text.starts_with(u'-');
    if (has_hyphen) decoded.Text.erase(0, 1);
    if (!HasPznForm(decoded.Text, has_hyphen)) continue;
    if (TestsMandatoryCheck(line) && !SplitCheckCharacters(decoded, BarCodeReadType::PZN)) continue;
    if (has_hyphen) decoded.Text.insert(0, kPrefix);
    ReportSymbol(line, reading, BarCodeReadType::PZN, std::move(decoded));
  }
}

}  // namespace tavix
