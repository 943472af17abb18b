#pragma once

#include "readers/common/reader_stage.h"

namespace tavix {

// Reads Data Matrix symbols, the old ones (ECC 000 to 140) too.
class DataMatrixReader : public ReaderStage {
 public:
  // A GS1 symbol is reported as such, its text in the form for people, when GS1DataMatrix is asked for by name. All
  // others are DataMatrix, with "<FNC1>" wherever that stands in their text.
  void Run(ScanContext& context) override;
};

}  // namespace tavix
