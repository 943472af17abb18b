#include "readers/qr/qr_reader.h"

#include <numbers>
#include <utility>

#include "imaging/geometry.h"
#include "readers/common/scan_context.h"
#include "readers/qr/qr_decoding_pipeline.h"

namespace tavix {
namespace {

// How far the upper edge is turned, in degrees: counter-clockwise from 0 to 360, but for a symbol that is almost
// upright the small angle on either side.
float MeasureAngle(const DecodedSymbol& symbol) {
  constexpr double kAlmostUpright = 5;
  const Vector2 edge = symbol.Corners[1] - symbol.Corners[0];
  const double clockwise = std::atan2(edge.Y, edge.X) * 180 / std::numbers::pi;
  const bool keeps_side = clockwise <= kAlmostUpright;
  return static_cast<float>(keeps_side ? std::abs(clockwise) : 360 - clockwise);
}

}  // namespace

void QrReader::Run(ScanContext& context) {
  for (DecodedSymbol& symbol : DecodeQrSymbols(context)) {
    ScanResult result(std::move(symbol.Text.Text), symbol.Type);
    for (Vector2 corner : symbol.Corners) {
      result.Points.push_back(Geometry::ToPoint({static_cast<float>(corner.X), static_cast<float>(corner.Y)}));
    }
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
