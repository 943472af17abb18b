#include "readers/linear/code16k_reader.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>

#include "readers/common/plain_text.h"
#include "readers/common/scan_context.h"
#include "readers/linear/code128_decoder.h"
#include "symbology/check_digits.h"
#include "symbology/code16k_patterns.h"

namespace tavix {
namespace {

constexpr int kMaxRows = 16;
constexpr int kRowCharacters = 8;
constexpr int kValuesInRow = 5;
constexpr size_t kCode16KCheckCharacters = 2;

// 0 when the row characters in front and behind belong to no row.
int FindRow(const RowReading& reading) {
  for (int row = 1; row <= kMaxRows; ++row) {
    if (Code16KStartWidths(row) == Code16KRowCharacterWidths(reading.StartValue) &&
        Code16KStopWidths(row) == Code16KRowCharacterWidths(reading.StopValue)) {
      return row;
    }
  }
  return 0;
}

const SymbologyDefinition& Code16KRowDefinition() {
  static const SymbologyDefinition definition = [] {
    std::array<std::string, kRowCharacters> starts;
    std::array<std::string_view, kRowCharacters> start_widths;
    std::array<std::string_view, kRowCharacters> stop_widths;
    for (int i = 0; i < kRowCharacters; ++i) {
      starts[i] = std::string(Code16KRowCharacterWidths(i)) + "1";
      start_widths[i] = starts[i];
      stop_widths[i] = Code16KRowCharacterWidths(i);
    }
    std::array<std::string_view, kCode128Widths.size() + 1> characters;
    for (size_t value = 0; value < characters.size(); ++value)
      characters[value] = Code16KWidths(static_cast<int>(value));
    return SymbologyDefinition{
        .Start = PatternTable(start_widths),
        .Characters = PatternTable(characters),
        .Stop = PatternTable(stop_widths),
        .QuietZone = 5,
        .CharacterCount = kValuesInRow,
    };
  }();
  return definition;
}

// The values of all rows, from the mode character to the check characters. Of several readings of a row the one with
// the most votes counts.
std::optional<std::u16string> JoinRows(const std::vector<ScanResult>& rows) {
  std::array<const ScanResult*, kMaxRows + 1> best{};
  int row_count = 0;
  for (const ScanResult& row : rows) {
    if (row.RowNumber < 1 || row.RowNumber > kMaxRows) continue;
    const ScanResult*& known = best[row.RowNumber];
    if (!known || row.GetVoteCount() > known->GetVoteCount()) known = &row;
    row_count = std::max(row_count, row.RowNumber);
  }
  std::u16string values;
  for (int row = 1; row <= row_count; ++row) {
    if (!best[row]) return std::nullopt;
    values += best[row]->GetText();
  }
  if (row_count < 2) return std::nullopt;
  return values;
}

// The shifts that Code 128 lacks: for the values 104 to 106, by the current set.
struct Shift {
  CodeSet Set;
  int Count;
};
constexpr int kFirstShift = 104;
using enum CodeSet;
constexpr Shift kShifts[3][3] = {
    {{B, 2}, {C, 2}, {C, 3}},
    {{A, 2}, {C, 2}, {C, 3}},
    {{B, 1}, {B, 2}, {B, 3}},
};

std::u16string Decode(std::u16string_view values, CodeSet first_set) {
  Code128Decoder decoder(first_set);
  for (char16_t value : values) {
    if (value >= kFirstShift) {
      const Shift& shift = kShifts[static_cast<int>(decoder.CurrentSet())][value - kFirstShift];
      decoder.ShiftTo(shift.Set, shift.Count);
    } else if (value != kCode16KPad) {
      decoder.Add(value);
    }
  }
  return decoder.Text();
}

}  // namespace

void ReadCode16KRow(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, Code16KRowDefinition())) {
    if (int row = FindRow(reading); row > 0) {
      ReportSymbol(line, reading, BarCodeReadType::Code16K, {reading.Values, {}}, row);
    }
  }
}

std::optional<DecodedText> AssembleCode16K(const ScanContext& context, const std::vector<ScanResult>& rows) {
  std::optional<std::u16string> values = JoinRows(rows);
  if (!values) return std::nullopt;
  std::u16string check = values->substr(values->size() - kCode16KCheckCharacters);
  values->erase(values->size() - kCode16KCheckCharacters);
  if (Code16KCheckDigit(*values) != check) return std::nullopt;

  // The first character tells the number of rows and the mode: the first code set, or a kind of data that is not read.
  const int row_count = static_cast<int>((values->size() + kCode16KCheckCharacters) / kValuesInRow);
  const int mode = (*values)[0] - 7 * (row_count - 2);
  if (mode < 0 || mode > 2) return std::nullopt;
  std::u16string text = Decode(std::u16string_view(*values).substr(1), static_cast<CodeSet>(mode));
  return DecodedText{WithoutFunctionCharacters(context, text), ToDecimal(check[0]) + u";" + ToDecimal(check[1])};
}

}  // namespace tavix
