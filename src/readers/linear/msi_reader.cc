#include "readers/linear/msi_reader.h"

#include <utility>

#include "readers/linear/decoded_text.h"
#include "symbology/msi_patterns.h"

namespace tavix {
namespace {

const SymbologyDefinition& MsiDefinition() {
  constexpr PatternTable::WideRatio kRatio = {1.8f, 3.2f};
  static const SymbologyDefinition definition = {
      .Start = PatternTable({&kMsiStartWidths, 1}, kRatio),
      .Characters = PatternTable(kMsiDigitWidths, kRatio),
      .Stop = PatternTable({&kMsiStopWidths, 1}, kRatio),
      .QuietZone = 6,
  };
  return definition;
}

}  // namespace

void ReadMsi(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, MsiDefinition())) {
    DecodedText decoded{ToDigits(reading.Values), {}};
    if (TestsOptionalCheck(line) && !SplitCheckCharacters(decoded, BarCodeReadType::MSI)) continue;
    ReportSymbol(line, reading, BarCodeReadType::MSI, std::move(decoded));
  }
}

}  // namespace tavix
