#include "imaging/region_grower.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "imaging/gray_image.h"
#include "imaging/point_bounds.h"
#include "imaging/point_geometry.h"

namespace tavix {
namespace {

using RegionGrower::Neighbours;
using testing::ElementsAre;

// Two dark blocks that touch at a corner, and a lone pixel.
GrayImage TouchingBlocks() {
  return GrayImage(std::vector<uint8_t>{0,   0,   255, 255, 255,  //
                                        0,   0,   255, 255, 0,    //
                                        255, 255, 0,   255, 255,  //
                                        255, 255, 0,   255, 255},
                   5);
}

TEST(RegionGrower, ReachesWhatTouches) {
  struct Case {
    Neighbours neighbours;
    int reached;
    Rectangle bounds;
  };
  for (const Case& c : {Case{Neighbours::Four, 4, {0, 0, 2, 2}}, Case{Neighbours::Eight, 6, {0, 0, 3, 4}}}) {
    GrayImage mask = TouchingBlocks();
    mask.Row(0)[0] = 1;
    std::vector<Point> region;
    EXPECT_EQ(RegionGrower::Grow(mask, std::vector<Point>{{0, 0}}, c.neighbours, &region, 100), c.reached);
    EXPECT_EQ(region.size(), c.reached);
    EXPECT_EQ(PointBounds(region).GetRectangle(), c.bounds);
    EXPECT_EQ(mask.Row(1)[4], 0);
  }
}

TEST(RegionGrower, StopsCollectingButNotGrowing) {
  Raster<uint8_t> mask(50, 1);
  mask.Row(0)[0] = 1;
  std::vector<Point> region;
  EXPECT_EQ(RegionGrower::Grow(mask, std::vector<Point>{{0, 0}}, Neighbours::Eight, &region, 10), 50);
  EXPECT_EQ(region.size(), 11);
}

TEST(PointBounds, KeepsTheFirstOfEquallyFarPoints) {
  PointBounds bounds(std::vector<Point>{{3, 5}, {3, 2}, {1, 5}, {4, 2}});
  EXPECT_EQ(bounds.Top, (Point{3, 2}));
  EXPECT_EQ(bounds.Bottom, (Point{3, 5}));
  EXPECT_EQ(bounds.Left, (Point{1, 5}));
  EXPECT_EQ(bounds.Right, (Point{4, 2}));
}

TEST(PointGeometry, FollowsABarThatLeans) {
  GrayImage image(std::vector<uint8_t>{255, 0, 0, 255,    //
                                       255, 255, 0, 255,  //
                                       255, 255, 0, 0,    //
                                       255, 255, 255, 0},
                  4);
  EXPECT_EQ(PointGeometry::FollowEdgeVertical({1, 0}, 1, image, 0), (Point{3, 3}));
  EXPECT_EQ(PointGeometry::FollowEdgeVertical({3, 3}, -1, image, 128), (Point{2, 0}));
  EXPECT_EQ(PointGeometry::FollowEdgeHorizontal({0, 3}, 1, image, 128), (Point{2, 3}));
}

}  // namespace
}  // namespace tavix
