#pragma once

#include <utility>
#include <vector>

#include "readers/common/scan_result.h"

namespace tavix {

// Gathers what the scan lines of a picture gave. The same text read again becomes a vote for the first reading.
class ResultCollector {
 public:
  // Two readings are one symbol when text, type and row number are equal and the region tags too, where both have one.
  void Collect(const ScanResult& result);

  // All results: the types in the order in which they were first reported, the results of one type likewise.
  std::vector<ScanResult> GetResults() const;

 private:
  std::vector<std::pair<BarCodeReadType, std::vector<ScanResult>>> results_by_type_;
};

}  // namespace tavix
