#pragma once

#include <cstdint>

#include "readers/common/reader_stage.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// The stage that reads all linear barcodes: scan lines are located, every line goes through the readers of the
// requested types, and what they report is sifted.
class LinearReadingDriver : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
