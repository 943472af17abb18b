#include "readers/common/result_groups.h"

#include <gmock/gmock.h>

namespace tavix {
namespace {

using ::testing::ElementsAre;

ScanResult MakeResult(int x, int y, int width, int height) {
  ScanResult result(u"any", BarCodeReadType::Code128);
  result.Points = {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
  return result;
}

TEST(GroupNeighbors, PartsASheetWithoutComparingAllLabels) {
  constexpr size_t kColumns = 50;
  constexpr size_t kLabels = 2500;
  std::vector<ScanResult> results;
  for (int again = 0; again < 2; ++again) {
    for (size_t i = 0; i < kLabels; ++i) {
      results.push_back(MakeResult(130 * static_cast<int>(i % kColumns), 30 * static_cast<int>(i / kColumns), 100, 20));
    }
  }
  results.emplace_back(u"no place", BarCodeReadType::Code128);
  size_t questions = 0;
  const std::vector<ResultGroup> groups = GroupNeighbors(results, [&](const ScanResult& a, const ScanResult& b) {
    ++questions;
    return a.Points == b.Points;
  });
  ASSERT_EQ(groups.size(), kLabels);
  for (size_t i = 0; i < kLabels; ++i) EXPECT_THAT(groups[i], ElementsAre(i, i + kLabels));
  EXPECT_LT(questions, 200 * kLabels);
}

// One at the end may lead from group to group.
TEST(GroupNeighbors, JoinsWhatOthersConnect) {
  const std::vector<ScanResult> results = {MakeResult(0, 0, 10, 10), MakeResult(20, 0, 10, 10),
                                           MakeResult(50, 0, 10, 10), MakeResult(5, 5, 20, 2)};
  EXPECT_THAT(GroupNeighbors(results, [](const ScanResult&, const ScanResult&) { return true; }),
              ElementsAre(ElementsAre(0, 1, 3), ElementsAre(2)));
}

}  // namespace
}  // namespace tavix
