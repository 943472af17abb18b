#include "readers/common/scan_result.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "readers/common/result_geometry.h"

namespace tavix {
namespace {

ScanResult WithCorners(std::vector<Point> corners) {
  ScanResult result(u"text", BarCodeReadType::Code128);
  result.Points = std::move(corners);
  return result;
}

ScanResult Box(int32_t left, int32_t top, int32_t right, int32_t bottom) {
  return WithCorners({{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}

TEST(ScanResult, ReportsTheTextReadMostOftenUntilItIsReplaced) {
  ScanResult result(u"stored", BarCodeReadType::Code128);
  EXPECT_EQ(result.GetText(), u"stored");
  EXPECT_EQ(result.GetVoteCount(), 1);

  result.Votes.emplace();
  EXPECT_THROW(result.GetText(), ScanException);
  for (const char16_t* text : {u"A", u"B", u"A", u"B"}) result.Votes->Add(text);
  EXPECT_EQ(result.GetText(), u"A");
  EXPECT_EQ(result.GetVoteCount(), 2);

  result.SetText(u"new");
  EXPECT_EQ(result.GetText(), u"new");
}

TEST(ResultGeometry, ComparesTheCornersOfResults) {
  ScanResult square = Box(0, 0, 10, 10);
  EXPECT_EQ(square.GetBounds(), (Rectangle{0, 0, 11, 11}));
  EXPECT_EQ(ResultGeometry::PolygonArea(square.Points), 100);
  EXPECT_EQ(ResultGeometry::PolygonArea({{0, 0}, {10, 10}}), 0);

  struct Case {
    Point point;
    bool inside;
  };
  for (const Case& c : {Case{{0, 0}, true}, Case{{5, 0}, true}, Case{{5, 10}, false}, Case{{10, 10}, true},
                        Case{{11, 5}, false}, Case{{-1, 5}, false}}) {
    EXPECT_EQ(ResultGeometry::PointInPolygon(c.point, square.Points), c.inside) << c.point.X << "," << c.point.Y;
  }

  ScanResult large = Box(0, 0, 100, 100);
  EXPECT_EQ(ResultGeometry::OverlapArea(large, Box(10, 10, 20, 20)), 100);
  EXPECT_EQ(ResultGeometry::OverlapArea(Box(10, 10, 20, 20), large), 100);
  EXPECT_EQ(ResultGeometry::OverlapArea(Box(100, 0, 110, 10), square), 0);
  EXPECT_EQ(ResultGeometry::OverlapArea(Box(0, 0, 2'000'000'000, 2'000'000'000), Box(0, 0, 2'000'000'000, 2)), 4e9);
}

}  // namespace
}  // namespace tavix
