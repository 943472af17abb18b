#include "readers/linear/codabar_reader.h"

#include <span>
#include <string_view>

#include "readers/linear/decoded_text.h"
#include "symbology/codabar_patterns.h"

namespace tavix {
namespace {

const SymbologyDefinition& CodabarDefinition() {
  static const SymbologyDefinition definition = [] {
    constexpr PatternTable::WideRatio kRatio = {1.8f, 3.5f};
    constexpr size_t kFirstGuard = 16;
    std::span<const std::string_view> widths = kCodabarWidths;
    PatternTable guards(widths.subspan(kFirstGuard), kRatio);
    return SymbologyDefinition{
        .Start = guards,
        .Characters = PatternTable(widths.first(kFirstGuard), kRatio),
        .Stop = guards,
        .QuietZone = 6,
        .HasGaps = true,
    };
  }();
  return definition;
}

}  // namespace

void ReadCodabar(PatternScanLine& line) {
  // There is no check character that could be tested.
  if (TestsOptionalCheck(line)) return;
  for (const RowReading& reading : ReadRows(line, CodabarDefinition())) {
    ReportSymbol(line, reading, BarCodeReadType::Codabar, {ToCharacters(reading.Values, kCodabarCharacters), {}});
  }
}

}  // namespace tavix
