#pragma once

#include <cstdint>
#include <vector>

#include "readers/common/reader_stage.h"
#include "readers/common/scan_result.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// The stage that reads all linear barcodes: scan lines are located, every line goes through the readers of the
// requested types, and what they report is boiled down to one result for each symbol.
class LinearReadingDriver : public ReaderStage {
 public:
  void Run(ScanContext& context) override;
};

// Chooses among the readings of all lines of a picture, in which a symbol occurs several times, also as other types,
// and in parts.
std::vector<ScanResult> ChooseLinearResults(std::vector<ScanResult> results, const ScanContext& context);

}  // namespace tavix
