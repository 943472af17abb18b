#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "readers/common/scan_result.h"

namespace tavix {

// Results that may have to do with each other, as their places in a list, in order. Looking at every pair takes the
// square of their number, and a sheet may hold thousands of labels.
using ResultGroup = std::vector<size_t>;

// The groups of results that `belong_together`, each with another one of its group. It is asked about those whose
// bounds touch, the earlier one first; with a `reach`, also about those as many times their own size apart. Results
// without four corners belong to no group.
std::vector<ResultGroup> GroupNeighbors(
    const std::vector<ScanResult>& results,
    const std::function<bool(const ScanResult&, const ScanResult&)>& belong_together, int reach = 0);

}  // namespace tavix
