#include "imaging/strip_sampler.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/exception.h"

namespace tavix {
namespace {

using testing::ElementsAre;

TEST(StripSampler, CutsStripsAlongRowsAndColumns) {
  GrayImage image(std::vector<uint8_t>{1, 2, 3, 4, 5, 6}, 3);
  GrayImage row = StripSampler::RowStrip(image, 1, 1, 9, 1, 255);
  EXPECT_EQ(row.Width, 2);
  EXPECT_THAT(row.Pixels, ElementsAre(2, 3, 5, 6, 255, 255));
  GrayImage column = StripSampler::ColumnStrip(image, 0, -3, 1, 1, 255);
  EXPECT_EQ(column.Width, 2);
  EXPECT_THAT(column.Pixels, ElementsAre(255, 255, 1, 4, 2, 5));
  EXPECT_THAT(StripSampler::RowStrip(image, 0, 1, -5, 0, 255).Pixels, ElementsAre(2));
  EXPECT_THROW(StripSampler::RowStrip(image, 2, 0, 1, 0, 255), ArgumentException);
  EXPECT_THROW(StripSampler::ColumnStrip(image, 1, 2, 3, 0, 255), ArgumentException);
  EXPECT_THAT(StripSampler::SamplePoints(image, std::vector<Point>{{2, 1}, {3, 1}}, 9).Pixels, ElementsAre(6, 9));
}

TEST(StripSampler, FindsRuns) {
  EXPECT_THAT(StripSampler::GetRuns(std::vector<uint8_t>{0, 0, 255, 255, 1, 0}),
              ElementsAre(ColourRun{2, 0, 0}, ColourRun{3, 2, 255}, ColourRun{1, 5, 0}));
  EXPECT_TRUE(StripSampler::GetRuns({}).empty());
}

TEST(StripSampler, MergesShortRunsWithTheirNeighbours) {
  std::vector<ColourRun> runs = {{5, 0, 0}, {1, 5, 255}, {4, 6, 0}, {6, 10, 255}};
  EXPECT_THAT(StripSampler::MergeShortRuns(runs, 255, 2), ElementsAre(ColourRun{10, 0, 0}, ColourRun{6, 10, 255}));
  EXPECT_EQ(StripSampler::MergeShortRuns(runs, 0, 2), runs);
  runs.pop_back();
  EXPECT_THAT(StripSampler::MergeShortRuns(runs, 255, 2), ElementsAre(ColourRun{10, 0, 0}));
}

TEST(StripSampler, MatchesPatternsOfModules) {
  constexpr uint8_t kFinder[] = {1, 1, 3, 1, 1};
  std::vector<ColourRun> runs = {{9, 0, 255}, {2, 9, 0}, {2, 11, 255}, {6, 13, 0}, {2, 19, 255}, {2, 21, 0}};
  auto match = StripSampler::MatchPattern(runs, 1, kFinder, 7, 0.5f, 0.9f);
  ASSERT_TRUE(match);
  EXPECT_FLOAT_EQ(match->Score, 1);
  EXPECT_EQ(match->Start, 9);
  EXPECT_EQ(match->End, 22);
  EXPECT_EQ(match->Colour, 0);
  EXPECT_FALSE(StripSampler::MatchPattern(runs, 0, kFinder, 7, 0.5f, 0));
  EXPECT_THROW(StripSampler::MatchPattern(runs, 2, kFinder, 7, 0.5f, 0.9f), ArgumentOutOfRangeException);

  RunPatternMatch near = *match;
  near.End += 2;
  EXPECT_EQ(StripSampler::FindNearMatch(std::vector{RunPatternMatch{}, near}, *match, 2), 1);
  EXPECT_EQ(StripSampler::FindNearMatch(std::vector{RunPatternMatch{}, near}, *match, 1), -1);
}

}  // namespace
}  // namespace tavix
