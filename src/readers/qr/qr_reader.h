#pragma once

#include "readers/common/reader_stage.h"

namespace tavix {

// QR Code and Micro QR.
class QrReader : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
