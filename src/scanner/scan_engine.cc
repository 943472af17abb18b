#include "scanner/scan_engine.h"

#include <utility>

#include "base/saturate.h"
#include "readers/common/scan_context.h"
#include "scanner/byte_text_decoder.h"
#include "scanner/reader_pipeline.h"
#include "symbology/symbologies.h"

namespace tavix {
namespace {

int DivideRounded(int value, int divisor) {
  return SaturateRound(static_cast<double>(value) / static_cast<double>(divisor));
}

}  // namespace

std::vector<ScanResult> ScanPicture(ScanImage image, BarCodeReadType types) {
  int enlargement = image.Enlargement;
  ScanContext context(std::move(image), types);
  RunReaders(context);
  std::vector<ScanResult>& results = context.GetResults();
  for (ScanResult& result : results) {
    // Callers know the picture at its own size.
    for (Point& corner : result.Points) {
      corner = {DivideRounded(corner.X, enlargement), DivideRounded(corner.Y, enlargement)};
    }
    if (FindSymbology(result.ReadType).Family == Family::Matrix) result.SetText(DecodeByteText(result.GetText()));
  }
  return std::move(results);
}

}  // namespace tavix
