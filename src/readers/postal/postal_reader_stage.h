#pragma once

#include "readers/common/reader_stage.h"

namespace tavix {

// The codes of the posts whose bars differ in height: POSTNET, PLANET, Intelligent Mail, Australia Post and Royal Mail.
class PostalReaderStage : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

}  // namespace tavix
