#include "readers/qr/qr_reader.h"

#include <numbers>
#include <utility>

#include "imaging/geometry.h"
#include "readers/common/scan_context.h"
#include "readers/qr/qr_decoding_pipeline.h"

namespace tavix {
namespace {

// How far the upper edge is turned clockwise, in degrees from 0 to 360.
float MeasureAngle(const DecodedSymbol& symbol) {
  const Vector2 edge = symbol.Corners[1] - symbol.Corners[0];
  const double degrees = std::atan2(edge.Y, edge.X) * 180 / std::numbers::pi;
  return static_cast<float>(degrees < 0 ? degrees + 360 : degrees);
}

}  // namespace

void QrReader::Run(ScanContext& context) {
  for (DecodedSymbol& symbol : DecodeQrSymbols(context)) {
    ScanResult result(std::move(symbol.Text.Text), symbol.Type);
    for (Vector2 corner : symbol.Corners) result.Points.push_back(Geometry::ToPoint(ToPointF(corner)));
    result.Angle = MeasureAngle(symbol);
    if (symbol.Type == BarCodeReadType::QR) {
      result.SymbolCount = symbol.Text.SymbolCount;
      result.SequenceIndex = symbol.Text.SequenceIndex;
      result.Parity = symbol.Text.Parity;
    }
    context.GetResults().push_back(std::move(result));
  }
}

}  // namespace tavix
