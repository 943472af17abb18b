#include "readers/linear/ean_reader.h"

#include <algorithm>
#include <array>
#include <utility>

#include "readers/linear/decoded_text.h"
#include "symbology/ean_patterns.h"

namespace tavix {
namespace {

// The digits in the bars of an EAN-13, with the one in front of them that their sets tell. Empty when no digit has
// these sets.
std::u16string DecodeEan13(const RowReading& reading) {
  auto first = std::find(kEan13Parity.begin(), kEan13Parity.end(), ParityOf(reading.Values.substr(0, 6)));
  if (first == kEan13Parity.end()) return {};
  return static_cast<char16_t>(u'0' + (first - kEan13Parity.begin())) + ToDigits(reading.Values);
}

std::u16string DecodeEan8(const RowReading& reading) { return ToDigits(reading.Values); }

template <std::u16string (*Decode)(const RowReading&)>
bool HasRightEanCheck(const RowReading& reading) {
  DecodedText decoded{Decode(reading), {}};
  return SplitCheckCharacters(decoded, BarCodeReadType::EAN13);
}

const SymbologyDefinition& Ean13Definition() {
  static const SymbologyDefinition definition = {
      .Start = PatternTable({&kEanGuardWidths, 1}),
      .Characters = EanDigitsInBothSets(),
      .Stop = PatternTable({&kEanGuardWidths, 1}),
      .QuietZone = 4,
      .CharacterCount = 12,
      .CentreGuard = PatternTable({&kEanCentreGuardWidths, 1}),
      .RightCharacters = PatternTable(kEanWidths),
      .Parities = {kEan13Parity.begin(), kEan13Parity.end()},
      .HasRightCheck = HasRightEanCheck<DecodeEan13>,
  };
  return definition;
}

const SymbologyDefinition& Ean8Definition() {
  static const SymbologyDefinition definition = {
      .Start = PatternTable({&kEanGuardWidths, 1}),
      .Characters = PatternTable(kEanWidths),
      .Stop = PatternTable({&kEanGuardWidths, 1}),
      .QuietZone = 4,
      .CharacterCount = 8,
      .CentreGuard = PatternTable({&kEanCentreGuardWidths, 1}),
      .RightCharacters = PatternTable(kEanWidths),
      .HasRightCheck = HasRightEanCheck<DecodeEan8>,
  };
  return definition;
}

// Reports the digits of a reading without the check digit.
void ReportDigits(PatternScanLine& line, const RowReading& reading, BarCodeReadType type, std::u16string digits) {
  DecodedText decoded{std::move(digits), {}};
  if (TestsMandatoryCheck(line) && !SplitCheckCharacters(decoded, type)) return;
  ReportSymbol(line, reading, type, std::move(decoded));
}

// Reports the EAN-13 numbers, 13 digits long, for which `belongs` holds.
template <class Belongs>
void ReadEan13As(PatternScanLine& line, BarCodeReadType type, Belongs belongs) {
  for (const RowReading& reading : ReadRows(line, Ean13Definition())) {
    std::u16string digits = DecodeEan13(reading);
    if (!digits.empty() && belongs(digits)) ReportDigits(line, reading, type, std::move(digits));
  }
}

// The seven digits with the eighth character that an ISSN has for a check: weights 8 to 2, modulo 11.
std::u16string CompleteIssn(std::u16string digits) {
  int sum = 0;
  for (int i = 0; i < 7; ++i) sum += (8 - i) * (digits[i] - u'0');
  int rest = sum % 11;
  return digits + (rest == 0 ? u'0' : rest == 1 ? u'X' : static_cast<char16_t>(u'0' + 11 - rest));
}

}  // namespace

PatternTable EanDigitsInBothSets() {
  std::array<std::string_view, 20> digits;
  std::copy(kEanWidths.begin(), kEanWidths.end(), digits.begin());
  std::copy(kEanReversedWidths.begin(), kEanReversedWidths.end(), digits.begin() + 10);
  return PatternTable(digits);
}

std::string ParityOf(std::u16string_view values) {
  std::string parity;
  for (char16_t value : values) parity += value < 10 ? 'A' : 'B';
  return parity;
}

void ReadEan13(PatternScanLine& line) {
  ReadEan13As(line, BarCodeReadType::EAN13, [](const std::u16string&) { return true; });
}

void ReadEan8(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, Ean8Definition())) {
    ReportDigits(line, reading, BarCodeReadType::EAN8, DecodeEan8(reading));
  }
}

void ReadUpcA(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, Ean13Definition())) {
    std::u16string digits = DecodeEan13(reading);
    if (digits.starts_with(u'0')) ReportDigits(line, reading, BarCodeReadType::UPCA, digits.substr(1));
  }
}

void ReadIsbn(PatternScanLine& line) {
  ReadEan13As(line, BarCodeReadType::ISBN, [](const std::u16string& digits) {
    return digits.starts_with(u"978") || (digits.starts_with(u"979") && digits[3] != u'0');
  });
}

void ReadIsmn(PatternScanLine& line) {
  ReadEan13As(line, BarCodeReadType::ISMN, [](const std::u16string& digits) { return digits.starts_with(u"9790"); });
}

void ReadIssn(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, Ean13Definition())) {
    DecodedText decoded{DecodeEan13(reading), {}};
    if (!decoded.Text.starts_with(u"977")) continue;
    if (TestsMandatoryCheck(line) && !SplitCheckCharacters(decoded, BarCodeReadType::ISSN)) continue;
    // Behind the seven digits stand two for the price.
    decoded.Text = CompleteIssn(decoded.Text.substr(3, 7));
    ReportSymbol(line, reading, BarCodeReadType::ISSN, std::move(decoded));
  }
}

}  // namespace tavix
