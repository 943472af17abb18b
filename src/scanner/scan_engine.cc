#include "scanner/scan_engine.h"

#include <algorithm>
#include <utility>

#include "base/utf.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"
#include "scanner/scan_image_loader.h"
#include "symbology/read_type_mask.h"

namespace tavix {

std::vector<ScanResult> ScanPicture(std::span<const uint8_t> file, BarCodeReadType types) {
  ScanContext context(LoadScanImage(file), types);
  RunReaders(context);
  return std::move(context.GetResults());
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
