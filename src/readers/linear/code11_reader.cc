#include "readers/linear/code11_reader.h"

#include <utility>

#include "readers/linear/decoded_text.h"
#include "symbology/code11_patterns.h"

namespace tavix {
namespace {

// From this many characters on, the last two are check characters, else the last one.
constexpr size_t kLengthWithTwoChecks = 12;

// Takes the check characters off.
bool SplitChecks(DecodedText& decoded) {
  const size_t checks = decoded.Text.size() >= kLengthWithTwoChecks ? 2 : 1;
  return SplitCheckCharacters(decoded, BarCodeReadType::Code11, checks);
}

bool HasRightCode11Check(const RowReading& reading) {
  DecodedText decoded{ToCharacters(reading.Values, kCode11Characters), {}};
  return SplitChecks(decoded);
}

const SymbologyDefinition& Code11Definition() {
  static const SymbologyDefinition definition = [] {
    constexpr PatternTable::WideRatio kRatio = {1.7f, 3.2f};
    PatternTable guard({&kCode11StartStopWidths, 1}, kRatio);
    return SymbologyDefinition{
        .Start = guard,
        .Characters = PatternTable(kCode11Widths, kRatio),
        .Stop = guard,
        .QuietZone = 6,
        .HasGaps = true,
        .HasRightCheck = HasRightCode11Check,
    };
  }();
  return definition;
}

}  // namespace

void ReadCode11(PatternScanLine& line) {
  for (const RowReading& reading : ReadRows(line, Code11Definition())) {
    DecodedText decoded{ToCharacters(reading.Values, kCode11Characters), {}};
    if (TestsMandatoryCheck(line) && !SplitChecks(decoded)) continue;
    ReportSymbol(line, reading, BarCodeReadType::Code11, std::move(decoded));
  }
}

}  // namespace tavix
