#include "scanner/scan_engine.h"

#include <algorithm>
#include <utility>

#include "base/saturate.h"
#include "base/utf.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"
#include "scanner/scan_image_loader.h"
#include "symbology/read_type_mask.h"

namespace tavix {
namespace {

int DivideRounded(int value, int divisor) {
  return SaturateRound(static_cast<double>(value) / static_cast<double>(divisor));
}

}  // namespace

std::vector<ScanResult> ScanPicture(std::span<const uint8_t> file, BarCodeReadType types) {
  ScanImage image = LoadScanImage(file);
  int enlargement = image.Enlargement;
  ScanContext context(std::move(image), types);
  RunReaders(context);
  std::vector<ScanResult> results = std::move(context.GetResults());
  // Callers know the picture at its own size.
  for (ScanResult& result : results) {
    for (Point& corner : result.Points) {
      corner = {DivideRounded(corner.X, enlargement), DivideRounded(corner.Y, enlargement)};
    }
  }
  return results;
}

std::u16string DecodeText(const ScanResult& result) {
  using enum BarCodeReadType;
  const std::u16string& text = result.GetText();
  bool holds_bytes = (ReadTypeMask::HasTwoDimensionalTypes(result.ReadType) || result.ReadType == MicroQR) &&
                     std::all_of(text.begin(), text.end(), [](char16_t character) { return character <= 0xFF; });
  if (!holds_bytes) return text;
  std::string bytes(text.begin(), text.end());
  return IsValidUtf8(bytes) ? Utf8ToUtf16(bytes) : text;
}

}  // namespace tavix
