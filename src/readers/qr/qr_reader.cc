#include "readers/qr/qr_reader.h"

#include <utility>

#include "readers/common/scan_context.h"
#include "readers/qr/qr_decoding_pipeline.h"

namespace tavix {
void QrReader::Run(ScanContext& context) {
  for (DecodedSymbol& symbol : DecodeQrSymbols(context)) {
    ScanResult result(std::move(symbol.Text.Text), symbol.Type);
    result.SetCorners(symbol.Corners);
    if (symbol.Type == BarCodeReadType::QR) {
      result.SymbolCount = symbol.Text.SymbolCount;
      result.SequenceIndex = symbol.Text.SequenceIndex;
      result.Parity = symbol.Text.Parity;
    }
    context.GetResults().push_back(std::move(result));
  }
}

}  // namespace tavix
