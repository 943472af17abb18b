#pragma once

#include <vector>

#include "readers/common/pattern_scan_line.h"
#include "readers/common/result_collector.h"

namespace tavix {

// The scan lines that a locator found in a picture, in the order in which the readers get them, and what was read from
// them. The lines report to `Results`, so a source stays where it is.
struct ScanLineSource {
  ScanLineSource() = default;
  ScanLineSource(const ScanLineSource&) = delete;
  ScanLineSource& operator=(const ScanLineSource&) = delete;

  ResultCollector Results;
  std::vector<PatternScanLine> Lines;
};

}  // namespace tavix
