#include "imaging/gray_sampler.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>

namespace tavix {
namespace {

TEST(GraySampler, MixesTheFourNearestPixelsAndWhiteBesideTheImage) {
  constexpr double kNothing = std::numeric_limits<double>::quiet_NaN();
  constexpr std::array<uint8_t, 6> kPixels = {0,   100, 20,  //
                                              200, 40,  60};
  const GrayImage image(kPixels, 3);
  const struct {
    Vector2 Place;
    float Gray;
  } cases[] = {
      {{0.5, 0.5}, 0},      {{2.5, 1.5}, 60},      // middles of pixels
      {{1, 0.5}, 50},       {{1, 1}, 85},          // between pixels
      {{0, 0.5}, 127.5},    {{3, 2}, 206.25},      // half and three quarters outside
      {{-0.5, 0.5}, 255},   {{3.5, 1}, 255},       // as far outside as a pixel reaches
      {{1e30, -1e30}, 255}, {{kNothing, 1}, 255},  // nowhere
  };
  for (const auto& [place, gray] : cases) EXPECT_FLOAT_EQ(SampleGray(image, place), gray) << place.X << ' ' << place.Y;
}

}  // namespace
}  // namespace tavix
