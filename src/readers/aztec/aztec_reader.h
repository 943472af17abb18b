#pragma once

#include "readers/common/reader_stage.h"

namespace tavix {

// Finds and reads Aztec symbols, also light ones on dark ground.
class AztecReader : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
