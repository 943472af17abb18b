#include "readers/linear/code93_reader.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "readers/linear/decoded_text.h"
#include "symbology/check_digits.h"
#include "symbology/code39_patterns.h"
#include "symbology/code93_patterns.h"
#include "symbology/full_ascii_pairs.h"

namespace tavix {
namespace {

constexpr size_t kCode93CheckCharacters = 2;

bool HasRightCode93Check(const RowReading& reading) {
  if (reading.Values.size() <= kCode93CheckCharacters) return false;
  const size_t length = reading.Values.size() - kCode93CheckCharacters;
  return Code93CheckDigit(reading.Values.substr(0, length)) == reading.Values.substr(length);
}

const SymbologyDefinition& Code93Definition() {
  static const SymbologyDefinition definition = [] {
    std::string stop = std::string(kCode93StartStopWidths) + "1";  // the bar that closes the symbol
    std::string_view stop_widths = stop;
    return SymbologyDefinition{
        .Start = PatternTable({&kCode93StartStopWidths, 1}),
        .Characters = PatternTable(kCode93Widths),
        .Stop = PatternTable({&stop_widths, 1}),
        .QuietZone = 4,
        .HasRightCheck = HasRightCode93Check,
        .HasStrongCheck = true,
    };
  }();
  return definition;
}

bool IsShift(char16_t value) { return value >= kCode93FirstShift; }

std::u16string ToText(std::u16string_view values) {
  std::u16string text;
  for (char16_t value : values) {
    if (IsShift(value)) {
      text.append({u'(', kCode93Shifts[value - kCode93FirstShift], u')'});
    } else {
      text += kCode39Characters[value];
    }
  }
  return text;
}

// A shift character and the next one become the character that they stand for. A pair without meaning leaves nothing.
std::u16string TranslateShiftPairs(std::u16string_view values) {
  std::u16string text;
  for (size_t i = 0; i < values.size(); ++i) {
    if (!IsShift(values[i])) {
      text += kCode39Characters[values[i]];
    } else if (++i < values.size() && !IsShift(values[i])) {
      std::optional<char16_t> character =
          FromFullAsciiPair({kCode93Shifts[values[i - 1] - kCode93FirstShift], kCode39Characters[values[i]]});
      if (character) text += *character;
    }
  }
  return text;
}

// Reports every symbol whose check characters are right.
template <class Decode>
void ReadCode93As(PatternScanLine& line, BarCodeReadType type, Decode decode) {
  for (const RowReading& reading : ReadRows(line, Code93Definition())) {
    const bool tests_check = TestsMandatoryCheck(line);
    if (reading.Values.size() <= kCode93CheckCharacters || (tests_check && !HasRightCode93Check(reading))) continue;
    std::u16string_view data = reading.Values;
    std::u16string_view check = data.substr(data.size() - kCode93CheckCharacters);
    data.remove_suffix(kCode93CheckCharacters);
    std::optional<std::u16string> text = decode(data, check, tests_check);
    if (!text) continue;
    ReportSymbol(line, reading, type, {std::move(*text), tests_check ? std::optional(ToText(check)) : std::nullopt});
  }
}

}  // namespace

void ReadCode93(PatternScanLine& line) {
  auto decode = [](std::u16string_view data, std::u16string_view check, bool is_tested) {
    std::optional<std::u16string> text;
    if (std::none_of(data.begin(), data.end(), IsShift)) text = ToText(data) + (is_tested ? u"" : ToText(check));
    return text;
  };
  ReadCode93As(line, BarCodeReadType::Code93Standard, decode);
}

void ReadCode93Extended(PatternScanLine& line) {
  auto decode = [](std::u16string_view data, std::u16string_view, bool) {
    return std::optional(TranslateShiftPairs(data));
  };
  ReadCode93As(line, BarCodeReadType::Code93Extended, decode);
}

}  // namespace tavix
