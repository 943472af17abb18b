#include "readers/location/bar_follower.h"

#include <gtest/gtest.h>

#include <numbers>
#include <string>

#include "readers/location/drawn_bars_test_helpers.h"

namespace tavix {
namespace {

constexpr double kUpright = std::numbers::pi / 2;

TEST(FollowBars, EndsWithTheBarsOrSaysThatTheyAreNotThere) {
  const std::string widths = GetCode128Widths("Short");
  const DrawnBars label{widths, {150, 50}, 2, 40};
  const std::string longer_widths = GetCode128Widths("Longer");
  const float left = label.At(-label.Width() / 2, 0).X;
  DrawnBars neighbour{longer_widths, {0, 95}, 2, 40};
  neighbour.Center.X = left + neighbour.Width() / 2;
  GrayImage image(400, 150, 255);
  label.Draw(image, 0);
  neighbour.Draw(image, 0);

  auto follow = [&](float width) {
    return FollowBars(FitBox({left + width / 2, 60}, width / 2, 18, kUpright), 0, 1, image);
  };
  const Quadrilateral corners = follow(label.Width());
  EXPECT_NEAR(corners.TopLeft.Y, 30, 2);
  EXPECT_NEAR(corners.BottomRight.Y, 70, 2);
  // A band that meets the neighbour, too, seems to go on as far as that.
  const Quadrilateral none = follow(neighbour.Width());
  EXPECT_EQ(none.TopLeft, none.BottomRight);
}

}  // namespace
}  // namespace tavix
