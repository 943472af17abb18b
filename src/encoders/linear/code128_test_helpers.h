#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "symbology/code128_patterns.h"
#include "symbology/symbol_test_helpers.h"

namespace tavix {

// The symbol values from the start character on, read back from the bars. The check character is tested and left out.
inline std::vector<int> ReadCode128(const std::string& pattern) {
  const std::string widths = RunLengths(pattern, '1');
  EXPECT_TRUE(widths.ends_with(kCode128StopWidths));
  std::vector<int> values;
  for (size_t i = 0; i + kCode128StopWidths.size() < widths.size(); i += 6) {
    auto place = std::find(kCode128Widths.begin(), kCode128Widths.end(), widths.substr(i, 6));
    values.push_back(static_cast<int>(place - kCode128Widths.begin()));
  }

  int check = values.back();
  values.pop_back();
  int sum = values[0];
  for (size_t i = 1; i < values.size(); ++i) sum += static_cast<int>(i) * values[i];
  EXPECT_EQ(check, sum % 103);
  return values;
}

}  // namespace tavix
