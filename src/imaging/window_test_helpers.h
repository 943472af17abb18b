#pragma once

#include <algorithm>
#include <random>
#include <vector>

#include "imaging/gray_image.h"

namespace tavix {

// For tests: what a window is, pixel by pixel. The fast passes have to give the same.

template <typename T>
std::vector<T> GetWindow(const Raster<T>& image, int x, int y, int radius) {
  std::vector<T> values;
  for (int row = std::max(y - radius, 0); row <= std::min(y + radius, image.Height - 1); ++row) {
    const T* pixels = image.Row(row);
    values.insert(values.end(), pixels + std::max(x - radius, 0), pixels + std::min(x + radius + 1, image.Width));
  }
  return values;
}

template <typename T>
float GetWindowMean(const Raster<T>& image, int x, int y, int radius) {
  double sum = 0;
  std::vector<T> values = GetWindow(image, x, y, radius);
  for (T value : values) sum += value;
  return static_cast<float>(sum) / values.size();
}

// Calls make(x, y) for every pixel.
template <typename Make>
GrayImage MakeImage(int width, int height, Make make) {
  GrayImage image(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) image.Row(y)[x] = make(x, y);
  }
  return image;
}

// Blocks of random gray with noise on top: flat areas, edges, black and white all occur.
inline GrayImage MakeRandomImage(int width, int height, int block_size = 7) {
  std::mt19937 random(width * 1000 + height);
  GrayImage blocks = MakeImage(width / block_size + 1, height / block_size + 1, [&](int, int) { return random(); });
  return MakeImage(width, height, [&](int x, int y) {
    int gray = blocks.Row(y / block_size)[x / block_size];
    return std::clamp(gray * 5 / 4 - 32 + static_cast<int>(random() % 16), 0, 255);
  });
}

// Odd sides, single rows and columns, sides below and above the widths that are handled at once.
inline const std::vector<GrayImage>& RandomImages() {
  static const std::vector<GrayImage> images = [] {
    std::vector<GrayImage> made;
    for (auto [width, height] : {std::pair(1, 1), {1, 23}, {37, 1}, {2, 2}, {17, 31}, {67, 45}}) {
      made.push_back(MakeRandomImage(width, height));
    }
    return made;
  }();
  return images;
}

}  // namespace tavix
