#include "readers/linear/gs1_code128_reader.h"

#include <string>
#include <utility>

#include "readers/common/plain_text.h"
#include "readers/common/scan_context.h"
#include "readers/linear/code128_reader.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {
namespace {

using enum BarCodeReadType;

// The type of an element string, written with its identifiers in brackets.
BarCodeReadType FindType(std::u16string text, BarCodeReadType asked_for) {
  std::erase_if(text, [](char16_t character) { return character == u'(' || character == u')'; });
  if (text.size() == 20 && text.starts_with(u"00")) return SSCC18;
  if (text.size() == 16 && text.starts_with(u"01")) {
    return asked_for == SCC14 || asked_for == AllSupportedTypes ? SCC14 : EAN14;
  }
  return GS1Code128;
}

}  // namespace

void ReadGs1Code128(PatternScanLine& line) {
  for (Code128Symbol& symbol : ReadCode128Symbols(line)) {
    Gs1ParseResult parsed = Gs1ApplicationIdentifiers::ParseElementString(symbol.Decoded.Text);
    if (!parsed.IsGs1) {
      ReportAsCode128(line, std::move(symbol));
      continue;
    }
    symbol.Decoded.Text = WithoutFunctionCharacters(line.Context(), parsed.Text);
    BarCodeReadType type = FindType(symbol.Decoded.Text, line.Context().GetReadTypeMask());
    ReportSymbol(line, *symbol.Reading, type, std::move(symbol.Decoded));
  }
}

}  // namespace tavix
