#pragma once

#include "readers/common/reader_stage.h"

namespace tavix {

// Finds and reads PDF417 symbols, those of a series too, and MicroPDF417 symbols.
class Pdf417Reader : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
