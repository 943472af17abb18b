#include "scanner/scan_engine.h"

#include <utility>

#include "readers/common/scan_context.h"
#include "scanner/byte_text_decoder.h"
#include "scanner/reader_pipeline.h"
#include "scanner/scan_image_loader.h"
#include "symbology/symbologies.h"

namespace tavix {

std::vector<ScanResult> ScanPicture(std::span<const uint8_t> file, BarCodeReadType types) {
  ScanContext context(LoadScanImage(file), types);
  RunReaders(context);
  std::vector<ScanResult>& results = context.GetResults();
  for (ScanResult& result : results) {
    if (FindSymbology(result.ReadType).Family == Family::Matrix) result.SetText(DecodeByteText(result.GetText()));
  }
  return std::move(results);
}

}  // namespace tavix
