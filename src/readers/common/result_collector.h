#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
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
  // Where the readings of one text are, so that thousands of symbols need not be compared with each other.
  struct TextPlaces {
    size_t First;
    std::unordered_map<int32_t, size_t> ByRegion;
  };
  struct TypeResults {
    BarCodeReadType Type;
    std::vector<ScanResult> Results = {};
    std::map<std::pair<int32_t, std::u16string>, TextPlaces> Places = {};  // by row number and text
  };

  std::vector<TypeResults> results_by_type_;
};

}  // namespace tavix
