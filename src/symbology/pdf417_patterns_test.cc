#include "symbology/pdf417_patterns.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

TEST(Pdf417Patterns, FollowTheRuleOfTheirCluster) {
  EXPECT_EQ(kPdf417Patterns[0][0], 0x31111136u);
  EXPECT_EQ(kPdf417Patterns[1][0], 0x51111125u);
  EXPECT_EQ(kPdf417Patterns[2][928], 0x33611111u);

  for (int cluster = 0; cluster < 3; ++cluster) {
    uint32_t last_edges = 0;
    for (int value = 0; value < 929; ++value) {
      const uint32_t pattern = kPdf417Patterns[cluster][value];
      int widths[8];
      int sum = 0;
      for (int i = 0; i < 8; ++i) {
        widths[i] = pattern >> (28 - 4 * i) & 0xF;
        sum += widths[i];
        EXPECT_TRUE(widths[i] >= 1 && widths[i] <= 6) << std::hex << pattern;
      }
      EXPECT_EQ(sum, 17) << std::hex << pattern;
      EXPECT_EQ((widths[0] - widths[2] + widths[4] - widths[6] + 9) % 9, 3 * cluster) << std::hex << pattern;

      // The values ascend with the distances between edges of the same kind, the first distance counting last.
      uint32_t edges = 0;
      for (int i : {1, 2, 3, 4, 5, 0}) edges = edges << 4 | (widths[i] + widths[i + 1]);
      EXPECT_GT(edges, last_edges) << std::hex << pattern;
      last_edges = edges;

      ASSERT_EQ(FindPdf417Codeword(pattern), (Pdf417Codeword{value, 3 * cluster}));
    }
  }
}

TEST(Pdf417Patterns, FindNothingForOtherWidths) {
  for (uint64_t widths :
       {uint64_t{0}, uint64_t{0x41111126}, uint64_t{0x131111136}, kPdf417StartPattern, kPdf417StopPattern}) {
    EXPECT_EQ(FindPdf417Codeword(widths), std::nullopt) << std::hex << widths;
  }
}

}  // namespace
}  // namespace tavix
