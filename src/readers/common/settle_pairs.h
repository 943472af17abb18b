#pragma once

#include <cstddef>
#include <vector>

#include "readers/common/result_groups.h"
#include "readers/common/scan_result.h"

namespace tavix {

// Which of two results goes.
enum class Loser { None, First, Second };

// Lets `settle` look at every pair of results of a group, the earlier one first; with `both_ways` every result meets
// all others as the first of two. It may change both and tells which of them goes; that one takes no further part.
template <typename Settle>
void SettlePairs(std::vector<ScanResult>& results, const std::vector<ResultGroup>& groups, Settle settle,
                 bool both_ways = false) {
  std::vector<bool> gone(results.size());
  for (const ResultGroup& group : groups) {
    for (size_t i = 0; i < group.size(); ++i) {
      for (size_t j = both_ways ? 0 : i + 1; j < group.size() && !gone[group[i]]; ++j) {
        if (i == j || gone[group[j]]) continue;
        const Loser loser = settle(results[group[i]], results[group[j]]);
        if (loser != Loser::None) gone[group[loser == Loser::First ? i : j]] = true;
      }
    }
  }
  size_t index = 0;
  std::erase_if(results, [&](const ScanResult&) { return gone[index++]; });
}

}  // namespace tavix
