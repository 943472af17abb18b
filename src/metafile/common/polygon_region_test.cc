#include "metafile/common/polygon_region.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace tavix {
namespace {

PolygonRegion RegionOf(const DrawingPath& path) {
  PlaybackContext context;
  return PolygonRegion(path, context);
}

PolygonRegion Combine(PolygonRegion region, const PolygonRegion& other, CombineMode mode) {
  PlaybackContext context;
  region.Combine(other, mode, context);
  return region;
}

PolygonRegion ReadRegionData(std::span<const uint8_t> data) {
  PlaybackContext context;
  return PolygonRegion::FromRegionData(data, context);
}

// The region within 12 x 8 pixels, filled by either rule: both must give the same.
std::string Show(const PolygonRegion& region) {
  std::string picture;
  DrawingPath path = region.ToPath();
  for (canvas::FillType fill_type : {canvas::FillType::EvenOdd, canvas::FillType::Winding}) {
    path.SetFillType(fill_type);
    std::string filled(12 * 8, '.');
    const canvas::Region pixels(path, {0, 0, 12, 8});
    for (const Rectangle& r : pixels.Rectangles()) {
      for (int y = r.Y; y < r.Bottom(); ++y) filled.replace(12 * y + r.X, r.Width, r.Width, '#');
    }
    EXPECT_TRUE(picture.empty() || picture == filled);
    picture = filled;
  }
  std::string rows;
  for (int y = 0; y < 8; ++y) rows += picture.substr(12 * y, 12) + '\n';
  return rows;
}

std::string ShowRectangles(const std::vector<Rectangle>& rectangles) {
  std::string rows;
  for (int y = 0; y < 8; ++y) {
    for (int x = 0; x < 12; ++x) {
      bool is_covered = false;
      for (const Rectangle& r : rectangles) is_covered |= r.Contains(Point{x, y});
      rows += is_covered ? '#' : '.';
    }
    rows += '\n';
  }
  return rows;
}

TEST(PolygonRegion, Combines) {
  const PolygonRegion a(RectangleF{1, 1, 6, 4});
  const PolygonRegion b(RectangleF{4, 3, 6, 4});
  struct Case {
    CombineMode Mode;
    std::vector<Rectangle> Result;
  };
  for (const Case& c : {Case{CombineMode::Replace, {{4, 3, 6, 4}}},
                        {CombineMode::Intersect, {{4, 3, 3, 2}}},
                        {CombineMode::Union, {{1, 1, 6, 4}, {4, 3, 6, 4}}},
                        {CombineMode::Xor, {{1, 1, 6, 2}, {1, 3, 3, 2}, {7, 3, 3, 2}, {4, 5, 6, 2}}},
                        {CombineMode::Exclude, {{1, 1, 6, 2}, {1, 3, 3, 2}}},
                        {CombineMode::Complement, {{7, 3, 3, 2}, {4, 5, 6, 2}}}}) {
    EXPECT_EQ(Show(Combine(a, b, c.Mode)), ShowRectangles(c.Result)) << static_cast<int>(c.Mode);
  }

  const PolygonRegion outside = Combine(PolygonRegion(), a, CombineMode::Exclude);
  const PolygonRegion inside = Combine(outside, PolygonRegion(RectangleF{0, 0, 12, 8}), CombineMode::Complement);
  EXPECT_EQ(Show(inside), Show(a));
  const PolygonRegion nothing = Combine(Combine(inside, b, CombineMode::Exclude), b, CombineMode::Intersect);
  EXPECT_TRUE(nothing.IsEmpty());
  EXPECT_TRUE(nothing.ToPath().IsEmpty());
  EXPECT_EQ(nothing.GetBounds(), RectangleF());
}

TEST(PolygonRegion, KeepsHolesAndFillRulesOfPaths) {
  DrawingPath path = DrawingPath::FromRectangle({1, 1, 10, 6});
  path.AddRectangle({3, 3, 4, 2});
  EXPECT_EQ(Show(RegionOf(path)), ShowRectangles({{1, 1, 10, 2}, {1, 3, 2, 2}, {7, 3, 4, 2}, {1, 5, 10, 2}}));
  path.SetFillType(canvas::FillType::Winding);
  EXPECT_EQ(Show(RegionOf(path)), ShowRectangles({{1, 1, 10, 6}}));

  // Curves, not their control points.
  DrawingPath circle;
  circle.AddArc({{2, 1, 6, 6}});
  const RectangleF bounds = RegionOf(circle).GetBounds();
  EXPECT_NEAR(bounds.X, 2, 0.001);
  EXPECT_NEAR(bounds.Width, 6, 0.001);
}

TEST(PolygonRegion, MovesAndTurns) {
  DrawingPath path = DrawingPath::FromRectangle({1, 1, 6, 4});
  path.AddRectangle({3, 2, 2, 2});
  PolygonRegion region = RegionOf(path);
  region.Transform(DrawingMatrix(-1, 0, 0, 1, 12, 1));  // a mirror turns outlines round, holes stay holes
  EXPECT_EQ(Show(region), ShowRectangles({{5, 2, 6, 1}, {5, 3, 2, 2}, {9, 3, 2, 2}, {5, 5, 6, 1}}));
}

TEST(PolygonRegion, ReadsRegionData) {
  std::vector<uint8_t> data;
  for (int value : {32, 1, 3, 48, 0, 0, 12, 8, 1, 1, 5, 3, 4, 2, 9, 7, 9, 1, 9, 8}) {
    for (int shift : {0, 8, 16, 24}) data.push_back(static_cast<uint8_t>(value >> shift));
  }
  const std::string expected = ShowRectangles({{1, 1, 4, 2}, {4, 2, 5, 5}});
  EXPECT_EQ(Show(ReadRegionData(data)), expected);
  data[8] = data[9] = data[10] = data[11] = 0xFF;  // a count of four billions
  EXPECT_EQ(Show(ReadRegionData(data)), expected);
  for (size_t size : {0u, 10u, 32u, 47u}) {
    EXPECT_TRUE(ReadRegionData(std::span(data).first(size)).IsEmpty()) << size;
  }
}

// Each of them would become a polygon with a hundred million corners.
TEST(PolygonRegion, TangledOutlinesCountAsTheirBoxes) {
  std::vector<RectangleF> grid;
  for (int i = 0; i < 20000; i += 2) {
    const auto at = static_cast<float>(i);
    grid.push_back({at, 0, 1, 20000});
    grid.push_back({0, at, 20000, 1});
  }
  PlaybackContext context;
  EXPECT_EQ(PolygonRegion(grid, context).GetBounds(), (RectangleF{0, 0, 20000, 20000}));

  std::vector<PointF> points;
  uint32_t random = 1;
  auto next = [&] { return static_cast<float>((random = random * 1664525 + 1013904223) >> 16); };
  for (int i = 0; i < 20000; ++i) points.push_back({next(), next()});
  DrawingPath path;
  path.AddLines(points);
  PolygonRegion region = RegionOf(path);
  EXPECT_EQ(region.ToPath().Points().size(), 4u);
  region = Combine(region, PolygonRegion(RectangleF{0, 0, 12, 8}), CombineMode::Intersect);
  EXPECT_LE(region.GetBounds().Width, 12);

  // Lines that never cross but lie beside one another take as long.
  DrawingPath comb;
  for (size_t i = 0; i < points.size(); ++i) points[i] = {static_cast<float>(i), i % 2 == 0 ? 0.f : 1000.f};
  comb.AddLines(points);
  EXPECT_EQ(RegionOf(comb).ToPath().Points().size(), 4u);

  // So do a few that lie on one another.
  DrawingPath heap;
  for (int i = 1; i <= 180; ++i) heap.AddRectangle({0, 0, static_cast<float>(i), 1});
  EXPECT_EQ(RegionOf(heap).ToPath().Points().size(), 4u);
}

}  // namespace
}  // namespace tavix
