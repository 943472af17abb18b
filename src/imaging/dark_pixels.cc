#include "imaging/dark_pixels.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace tavix {
namespace {

constexpr int kRadius = 6;
constexpr int kSide = 2 * kRadius + 1;
constexpr int kLeastDifference = 4;  // gray levels: flat areas are light

void Add(uint16_t* __restrict sums, const uint8_t* __restrict row, int width) {
  for (int x = 0; x < width; ++x) sums[x] = static_cast<uint16_t>(sums[x] + row[x]);
}

void Subtract(uint16_t* __restrict sums, const uint8_t* __restrict row, int width) {
  for (int x = 0; x < width; ++x) sums[x] = static_cast<uint16_t>(sums[x] - row[x]);
}

void Compare(uint8_t* __restrict is_dark, const uint8_t* __restrict row, const uint16_t* __restrict columns,
             int width) {
  for (int x = 0; x < width; ++x) {
    uint16_t sum = 0;
    for (int i = 0; i < kSide; ++i) sum = static_cast<uint16_t>(sum + columns[x + i]);
    is_dark[x] = static_cast<uint16_t>((row[x] + kLeastDifference) * kSide * kSide) < sum;
  }
}

}  // namespace

DarkPixels::DarkPixels(const GrayImage& image)
    : width_(image.Width),
      height_(image.Height),
      stride_(ptrdiff_t{image.Width} + 16),
      pixels_(static_cast<size_t>(stride_) * image.Height) {
  if (image.IsEmpty()) return;
  // The sums of the window's columns. Those at the edges stand for those outside, as do the rows.
  std::vector<uint16_t> columns(image.Width + 2 * kRadius);
  uint16_t* first = columns.data() + kRadius;
  auto row = [&](int y) { return image.Row(std::clamp(y, 0, image.Height - 1)); };
  for (int y = -kRadius; y < kRadius; ++y) Add(first, row(y), width_);
  for (int y = 0; y < height_; ++y) {
    Add(first, row(y + kRadius), width_);
    std::fill_n(columns.data(), kRadius, first[0]);
    std::fill_n(first + width_, kRadius, first[width_ - 1]);
    Compare(pixels_.data() + y * stride_ + 1, image.Row(y), columns.data(), width_);
    Subtract(first, row(y - kRadius), width_);
  }
}

DarkPixels::Line DarkPixels::GetFallingLine(int x, int y) const {
  return {{Row(y) + x, stride_ + 1}, std::min(width_ - x, height_ - y)};
}

DarkPixels::Line DarkPixels::GetRisingLine(int x, int y) const {
  return {{Row(y) + x, 1 - stride_}, std::min(width_ - x, y + 1)};
}

std::span<const int32_t> DarkPixels::FindEdges(int y, std::vector<int32_t>& edges) const {
  edges.resize(width_ + size_t{1});
  const uint8_t* is_dark = Row(y);
  int32_t* edge = edges.data();
  for (int x = 0; x <= width_; x += 8) {
    uint64_t here, before;
    std::memcpy(&here, is_dark + x, 8);
    std::memcpy(&before, is_dark + x - 1, 8);
    for (uint64_t changes = here ^ before; changes != 0; changes &= changes - 1) {
      *edge++ = x + std::countr_zero(changes) / 8;
    }
  }
  return {edges.data(), edge};
}

}  // namespace tavix
