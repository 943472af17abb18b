#include "readers/qr/qr_reader.h"

#include <utility>
#include <vector>

#include "readers/common/scan_context.h"
#include "readers/qr/qr_decoding_pipeline.h"

namespace tavix {
namespace {

void AddResults(std::vector<DecodedSymbol> symbols, ScanContext& context) {
  for (DecodedSymbol& symbol : symbols) {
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

}  // namespace

void QrReader::Run(ScanContext& context) {
  AddResults(DecodeQrSymbols(context), context);
  if (HasAny(context.GetReadTypeMask(), BarCodeReadType::QR)) AddResults(DecodeLightOnDark(context), context);
}

}  // namespace tavix
