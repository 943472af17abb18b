#include "readers/pdf417/line_search.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdint>
#include <map>
#include <random>
#include <span>
#include <utility>
#include <vector>

#include "imaging/gray_image.h"

namespace tavix {
namespace {

// The edges of each line that has some, by where the line begins.
using Lines = std::map<double, std::vector<int32_t>>;

// Pixel by pixel.
std::vector<int32_t> FindEdges(const DarkPixels& picture, int x, int y, int x_step, int y_step) {
  std::vector<int32_t> edges;
  bool was_dark = false;
  for (int i = 0; i <= picture.Width() + picture.Height(); ++i, x += x_step, y += y_step) {
    const bool is_inside = x >= 0 && y >= 0 && x < picture.Width() && y < picture.Height();
    const bool is_dark = is_inside && picture.Row(y)[x] != 0;
    if (is_dark != was_dark) edges.push_back(i);
    was_dark = is_dark;
  }
  return edges;
}

TEST(LineSearch, FindsAllChangesOfEveryFourthLine) {
  constexpr int kStep = LineSearch::kLineStep;
  std::mt19937 random(1);
  for (const auto& [width, height] : {std::pair{1, 1}, {3, 70}, {64, 5}, {65, 130}, {200, 63}, {130, 131}}) {
    GrayImage image(width, height);
    std::generate(image.Pixels.begin(), image.Pixels.end(), random);
    const DarkPixels picture(image);
    LineSearch search(picture);
    Lines found, expected;
    search.SearchRows([&](std::span<const int32_t> edges, const PixelWay& way) {
      if (!edges.empty()) found[way.Start.Y] = {edges.begin(), edges.end()};
    });
    for (int y = kStep / 2; y < height; y += kStep) {
      const std::vector<int32_t> edges = FindEdges(picture, 0, y, 1, 0);
      if (!edges.empty()) expected[y + 0.5] = edges;
    }
    EXPECT_EQ(found, expected) << width << " x " << height << ", rows";

    for (int lean : {0, 1, -1}) {
      found.clear();
      expected.clear();
      search.SearchColumns(lean, [&](std::span<const int32_t> edges, const PixelWay& way) {
        if (!edges.empty()) found[way.Start.X] = {edges.begin(), edges.end()};
      });
      for (int x = -height / kStep * kStep; x < width + height; x += kStep) {
        const std::vector<int32_t> edges = FindEdges(picture, x, 0, lean, 1);
        if (!edges.empty()) expected[x + 0.5 - 0.5 * lean] = edges;
      }
      EXPECT_EQ(found, expected) << width << " x " << height << ", columns that lean by " << lean;
    }
  }
}

}  // namespace
}  // namespace tavix
