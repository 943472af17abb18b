#pragma once

#include <cstdint>

#include "readers/common/reader_stage.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// The types that are read from scan lines: Codabar to Pharmacode, Databar to Code 16K.
inline constexpr BarCodeReadType kScanLineTypes =
    static_cast<BarCodeReadType>(((int64_t{1} << 30) - 1) | ((int64_t{1} << 53) - (int64_t{1} << 42)));

// The stage that reads all linear barcodes: scan lines are located, every line goes through the readers of the
// requested types, and what they report is sifted.
class LinearReadingDriver : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
