#include "readers/common/result_collector.h"

#include <algorithm>

namespace tavix {
namespace {

void Merge(ScanResult& known, const ScanResult& again) {
  known.AddVotes(again);
  known.IsUnmistakable = known.IsUnmistakable || again.IsUnmistakable;
  if (again.RegionTag > 0 && known.RegionTag <= 0) known.RegionTag = again.RegionTag;
}

}  // namespace

void ResultCollector::Collect(const ScanResult& result) {
  auto entry = std::find_if(results_by_type_.begin(), results_by_type_.end(),
                            [&](const auto& known) { return known.first == result.ReadType; });
  if (entry == results_by_type_.end()) {
    entry = results_by_type_.emplace(entry, result.ReadType, std::vector<ScanResult>());
  }

  for (ScanResult& known : entry->second) {
    bool same_region = known.RegionTag <= 0 || result.RegionTag <= 0 || known.RegionTag == result.RegionTag;
    if (same_region && known.RowNumber == result.RowNumber && known.GetText() == result.GetText()) {
      Merge(known, result);
      return;
    }
  }
  entry->second.push_back(result);
}

std::vector<ScanResult> ResultCollector::GetResults() const {
  std::vector<ScanResult> all;
  for (const auto& [type, results] : results_by_type_) all.insert(all.end(), results.begin(), results.end());
  return all;
}

}  // namespace tavix
