#include "readers/linear/upc_e_reader.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "readers/linear/decoded_text.h"
#include "readers/linear/ean_reader.h"
#include "symbology/check_digits.h"
#include "symbology/ean_patterns.h"
#include "symbology/upc_e_expansion.h"

namespace tavix {
namespace {

constexpr size_t kNumberLength = 7;

// The sets of the digits for number system 0 and the check digits 0 to 9, then for number system 1.
const std::vector<std::string>& Parities() {
  static const std::vector<std::string> parities = [] {
    std::vector<std::string> all(kUpcEParity.begin(), kUpcEParity.end());
    for (std::string_view parity : kUpcEParity) {
      for (char& set : all.emplace_back(parity)) set = set == 'A' ? 'B' : 'A';
    }
    return all;
  }();
  return parities;
}

// The number system, the six digits and the check digit: the sets of the digits tell the first and the last. Empty when
// they tell nothing.
std::u16string Decode(const RowReading& reading) {
  auto parity = std::find(Parities().begin(), Parities().end(), ParityOf(reading.Values));
  if (parity == Parities().end()) return {};
  const int place = static_cast<int>(parity - Parities().begin());
  return static_cast<char16_t>(u'0' + place / 10) + ToDigits(reading.Values) + static_cast<char16_t>(u'0' + place % 10);
}

bool HasRightUpcECheck(const RowReading& reading) {
  const std::u16string digits = Decode(reading);
  return !digits.empty() &&
         Gs1Mod10CheckDigit(ExpandUpcE(digits.substr(0, kNumberLength))) == digits.substr(kNumberLength);
}

const SymbologyDefinition& UpcEDefinition() {
  static const SymbologyDefinition definition = {
      .Start = PatternTable({&kEanGuardWidths, 1}),
      .Characters = EanDigitsInBothSets(),
      .Stop = PatternTable({&kUpcEEndGuardWidths, 1}),
      // In an EAN-13 a space of four modules may follow what looks like the end of a UPC-E.
      .QuietZone = 5,
      .CharacterCount = 6,
      .Parities = Parities(),
      .HasRightCheck = HasRightUpcECheck,
  };
  return definition;
}

}  // namespace

void ReadUpcE(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, UpcEDefinition())) {
    const std::u16string digits = Decode(reading);
    if (digits.empty()) continue;
    if (!TestsMandatoryCheck(line)) {
      ReportSymbol(line, reading, BarCodeReadType::UPCE, {digits.substr(1), {}});
    } else if (HasRightUpcECheck(reading)) {
      ReportSymbol(line, reading, BarCodeReadType::UPCE,
                   {digits.substr(0, kNumberLength), digits.substr(kNumberLength)});
    }
  }
}

}  // namespace tavix
