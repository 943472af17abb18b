#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "encoders/common/symbology_renderer.h"
#include "symbology/code128_patterns.h"

namespace tavix {

// The symbol values from the start character on, read back from the bars. The check character is tested and left out.
inline std::vector<int> ReadCode128(const std::string& pattern) {
  std::string widths;
  for (size_t i = 0; i < pattern.size();) {
    size_t end = std::min(pattern.find(pattern[i] == '1' ? '0' : '1', i), pattern.size());
    widths += static_cast<char>('0' + end - i);
    i = end;
  }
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

// A symbology that tells what it shows below the bars.
template <class Symbology>
struct WithShownText : Symbology {
  using Symbology::GetTextWithChecksum;
  using Symbology::Symbology;
};

// The text shown for `text`.
template <class Symbology>
std::u16string ShownText(const std::u16string& text) {
  WithShownText<Symbology> symbology{GeneratorContext()};
  symbology.Encode(text);
  return symbology.GetTextWithChecksum();
}

// Expects a BarcodeException whose message names the fault.
template <class Symbology>
void ExpectRefused(const std::u16string& text, const std::string& fault) {
  try {
    Symbology(GeneratorContext()).Encode(text);
    ADD_FAILURE() << "not refused: " << fault;
  } catch (const BarcodeException& failure) {
    EXPECT_NE(failure.Message().find(fault), std::string::npos) << failure.Message();
  }
}

}  // namespace tavix
