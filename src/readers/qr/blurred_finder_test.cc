#include "readers/qr/blurred_finder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "readers/common/photograph_test_helpers.h"

namespace tavix {
namespace {

// A finder pattern in the middle of a quiet zone, beyond which there are other modules on two sides.
DrawnSymbol DrawFinder() {
  constexpr int kSide = 17;
  DrawnSymbol symbol{kSide, kSide, std::vector<uint8_t>(kSide * kSide)};
  std::mt19937 random(1);
  for (uint8_t& module : symbol.Modules) module = random() % 2;
  symbol.Fill(0, 0, 13, 0);
  symbol.DrawFinder(5, 5);
  return symbol;
}

TEST(BlurredFinder, IsMeasuredToATenthOfAModule) {
  constexpr double kModule = 4;
  for (double angle : {0.0, 25.0}) {
    const View view = {.ModuleSize = kModule, .Angle = angle, .Defocus = 1.1, .Noise = 3};
    const Photograph photograph = TakePhotograph(DrawFinder(), view);
    const GrayImage image(photograph.Grays, photograph.Width);
    const double cosine = std::cos(angle * std::numbers::pi / 180);
    const double sine = std::sin(angle * std::numbers::pi / 180);
    const Vector2 across = {kModule * cosine, kModule * sine};
    const Vector2 down = {-kModule * sine, kModule * cosine};
    const Vector2 center = {photograph.Width / 2.0, photograph.Height / 2.0};
    // One module off, a tenth too large and turned by four degrees.
    const FinderPattern guess = {center + 0.7 * across - 0.7 * down, 1.1 * across + 0.07 * down,
                                 1.1 * down - 0.07 * across};
    const auto finder = MeasureBlurredFinder(image, guess);
    ASSERT_TRUE(finder.has_value()) << angle << " degrees";
    EXPECT_LT(Length(finder->Center - center), 0.1 * kModule);
    EXPECT_LT(Length(finder->Across - across), 0.1 * kModule);
    EXPECT_LT(Length(finder->Down - down), 0.1 * kModule);

    // Three modules beside the pattern there is none.
    EXPECT_FALSE(MeasureBlurredFinder(image, {center + 3 * across, across, down}).has_value());
  }
}

}  // namespace
}  // namespace tavix
