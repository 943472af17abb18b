#pragma once

#include "readers/common/reader_stage.h"

namespace tavix {

// Finds and reads MicroPDF417 symbols.
class MicroPdf417Reader : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
