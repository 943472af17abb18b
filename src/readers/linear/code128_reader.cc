#include "readers/linear/code128_reader.h"

#include <span>
#include <string_view>
#include <utility>

#include "readers/common/plain_text.h"
#include "readers/linear/code128_decoder.h"
#include "symbology/code128_patterns.h"

namespace tavix {
namespace {

// The values that the check character covers, the start character first, and the check character.
std::u16string AllValues(const RowReading& reading) {
  return static_cast<char16_t>(kCode128StartA + reading.StartValue) + reading.Values;
}

bool HasRightCode128Check(const RowReading& reading) {
  DecodedText decoded{AllValues(reading), {}};
  return SplitCheckCharacters(decoded, BarCodeReadType::Code128);
}

const SymbologyDefinition& Code128Definition() {
  static const SymbologyDefinition definition = [] {
    std::span<const std::string_view> values = kCode128Widths;
    return SymbologyDefinition{
        .Start = PatternTable(values.subspan(kCode128StartA)),
        .Characters = PatternTable(values.first(kCode128StartA)),
        .Stop = PatternTable({&kCode128StopWidths, 1}),
        .QuietZone = 5,
        .HasRightCheck = HasRightCode128Check,
        .HasStrongCheck = true,
    };
  }();
  return definition;
}

}  // namespace

std::vector<Code128Symbol> ReadCode128Symbols(PatternScanLine& line) {
  std::vector<Code128Symbol> symbols;
  for (const RowReading& reading : ReadRows(line, Code128Definition())) {
    DecodedText decoded{AllValues(reading), {}};
    if (TestsMandatoryCheck(line) && !SplitCheckCharacters(decoded, BarCodeReadType::Code128)) continue;

    Code128Decoder decoder(static_cast<CodeSet>(reading.StartValue));
    for (char16_t value : decoded.Text.substr(1)) decoder.Add(value);
    decoded.Text = decoder.Text();
    symbols.push_back({&reading, std::move(decoded)});
  }
  return symbols;
}

void ReportAsCode128(PatternScanLine& line, Code128Symbol symbol) {
  symbol.Decoded.Text = WithoutFunctionCharacters(line.Context(), symbol.Decoded.Text);
  ReportSymbol(line, *symbol.Reading, BarCodeReadType::Code128, std::move(symbol.Decoded));
}

void ReadCode128(PatternScanLine& line) {
  for (Code128Symbol& symbol : ReadCode128Symbols(line)) ReportAsCode128(line, std::move(symbol));
}

}  // namespace tavix
