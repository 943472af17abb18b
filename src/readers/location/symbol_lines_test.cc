#include "readers/location/symbol_lines.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <numbers>
#include <utility>

namespace tavix {
namespace {

TEST(SymbolLines, LooksForMoreWhereALabelHasRoomBesideIt) {
  ScanContext context({GrayImage(1, 1)}, BarCodeReadType::Code128);
  context.GetReaderSet().Add([](PatternScanLine& line) {
    ScanResult result(u"any", BarCodeReadType::Code128);
    result.Confidence = 100;
    line.AddResult(std::move(result));
  });
  ResultCollector results;
  SymbolLines symbols(context, results);
  SymbolLines::Lines lines;
  auto read_label = [&](const Rectangle& place) {
    symbols.AddWhole(BarPattern(9, 2), GetCorners(place), false, lines);
  };
  auto is_read = [&](const Rectangle& box) { return symbols.IsRead(GetCorners(box), std::numbers::pi / 2); };

  read_label({300, 100, 200, 50});
  EXPECT_TRUE(is_read({300, 100, 200, 50}));
  EXPECT_TRUE(is_read({200, 100, 400, 50}));  // a word beside it
  EXPECT_FALSE(is_read({90, 100, 620, 50}));
  read_label({90, 100, 200, 50});
  EXPECT_FALSE(is_read({90, 100, 620, 50}));
  read_label({510, 100, 200, 50});
  EXPECT_TRUE(is_read({90, 100, 620, 50}));
}

// A line close by may be the next bar of a larger symbol.
TEST(SymbolLines, CountsEqualLabelsInNarrowBoxes) {
  constexpr int kBar = 4;  // as wide as a space
  constexpr int kBars = 5;
  constexpr int kWidth = (2 * kBars - 1) * kBar;
  const std::array places = {Rectangle{30, 20, kWidth, 50}, Rectangle{130, 20, kWidth, 50}};
  GrayImage picture(200, 90, 255);
  for (const Rectangle& place : places) {
    for (int y = place.Y; y < place.Bottom(); ++y) {
      for (int bar = 0; bar < kBars; ++bar) std::fill_n(picture.Row(y) + place.X + 2 * kBar * bar, kBar, 0);
      picture.Row(y)[place.Right() + kBar + 2] = 0;
    }
  }
  ScanContext context({std::move(picture)}, BarCodeReadType::Interleaved2of5);
  context.GetReaderSet().Add([](PatternScanLine& line) {
    ScanResult result(u"12", BarCodeReadType::Interleaved2of5);
    result.StartIndex = 1;
    result.EndIndex = 2 * kBars - 1;
    result.Confidence = 100;
    line.AddResult(std::move(result));
  });
  ResultCollector results;
  SymbolLines symbols(context, results);
  SymbolLines::Lines lines;
  symbols.BeginRegion();
  for (const Rectangle& place : {places[0], places[1], places[1]}) {
    symbols.AddSymbols(
        BarPattern(2 * kBars + 1, kBar), GetCorners(place), false, [&](ElementRange) { return GetCorners(place); },
        lines);
    EXPECT_FALSE(symbols.IsRead(GetCenter(place)));
  }
  ASSERT_EQ(results.GetResults().size(), 2u);
  EXPECT_EQ(results.GetResults()[0].GetVoteCount() * 2, results.GetResults()[1].GetVoteCount());
}

// Labels with little space between them are taken for one row of bars.
TEST(SymbolLines, KnowsWhereEachSymbolOfALineWasRead) {
  ScanContext context({GrayImage(1, 1)}, BarCodeReadType::Code128);
  context.GetReaderSet().Add([](PatternScanLine& line) {
    for (const int first : {1, 7}) {
      ScanResult result(first == 1 ? u"left" : u"right", BarCodeReadType::Code128);
      result.StartIndex = first;
      result.EndIndex = first + 2;
      result.Confidence = 100;
      line.AddResult(std::move(result));
    }
  });
  ResultCollector results;
  SymbolLines symbols(context, results);
  SymbolLines::Lines lines;
  symbols.AddWhole(BarPattern(11, 2), GetCorners({100, 100, 181, 50}), false, lines);
  EXPECT_TRUE(symbols.IsRead({130, 120}));
  EXPECT_FALSE(symbols.IsRead({190, 120}));
  EXPECT_TRUE(symbols.IsRead({250, 120}));
}

}  // namespace
}  // namespace tavix
