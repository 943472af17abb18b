#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string>
#include <string_view>
#include <vector>

#include "imaging/geometry.h"
#include "imaging/gray_image.h"
#include "imaging/quadrilateral.h"
#include "symbology/code128_patterns.h"

namespace tavix {

// For tests: a linear barcode in a picture, drawn without any of the library's own drawing code.
struct DrawnBars {
  std::string_view Widths;  // of bars and spaces in modules, a digit each, bar first
  PointF Center;
  float Module = 3;  // in pixels
  float Height = 80;
  float Degrees = 0;      // clockwise
  bool IsCutOff = false;  // no white above and below the bars

  float Width() const {
    float modules = 0;
    for (char width : Widths) modules += width - '0';
    return modules * Module;
  }

  // A point that lies `x` to the right and `y` below the center when the barcode is upright.
  PointF At(float x, float y) const {
    float angle = Degrees * std::numbers::pi_v<float> / 180;
    return {Center.X + x * std::cos(angle) - y * std::sin(angle), Center.Y + x * std::sin(angle) + y * std::cos(angle)};
  }
  // Top left, top right, bottom right, bottom left.
  std::array<PointF, 4> Corners() const {
    float x = Width() / 2;
    float y = Height / 2;
    return {At(-x, -y), At(x, -y), At(x, y), At(-x, y)};
  }

  // Edges are as soft as a scanner sees them: a pixel is as dark as its covered share. Around the symbol there are
  // `quiet_modules` of white.
  void Draw(GrayImage& image, float quiet_modules = 10) const {
    std::vector<bool> dark;
    for (size_t i = 0; i < Widths.size(); ++i) dark.insert(dark.end(), Widths[i] - '0', i % 2 == 0);
    float angle = Degrees * std::numbers::pi_v<float> / 180;
    float cosine = std::cos(angle);
    float sine = std::sin(angle);
    float half_width = Width() / 2;
    float quiet = quiet_modules * Module;
    float reach = std::hypot(half_width + quiet, Height / 2 + quiet);
    constexpr int kSamples = 4;  // a side of a pixel
    for (int y = std::max(0, int(Center.Y - reach)); y < std::min<float>(image.Height, Center.Y + reach); ++y) {
      for (int x = std::max(0, int(Center.X - reach)); x < std::min<float>(image.Width, Center.X + reach); ++x) {
        int sum = 0;
        for (int i = 0; i < kSamples * kSamples; ++i) {
          float right = x + (i % kSamples + 0.5f) / kSamples - Center.X;
          float down = y + (i / kSamples + 0.5f) / kSamples - Center.Y;
          float along = right * cosine + down * sine;
          float across = std::abs(down * cosine - right * sine) - Height / 2;
          bool is_inside = across <= 0 && std::abs(along) < half_width;
          bool is_quiet = across <= (IsCutOff ? 0 : quiet) && std::abs(along) <= half_width + quiet;
          sum += is_inside  ? (dark[std::min(size_t((along + half_width) / Module), dark.size() - 1)] ? 0 : 255)
                 : is_quiet ? 255
                            : image.Row(y)[x];
        }
        image.Row(y)[x] = static_cast<uint8_t>(sum / (kSamples * kSamples));
      }
    }
  }
};

// The widths of a Code 128 symbol in code set B.
inline std::string GetCode128Widths(std::string_view text) {
  int check = kCode128StartB;
  std::string widths(kCode128Widths[kCode128StartB]);
  for (size_t i = 0; i < text.size(); ++i) {
    int value = Code128ValueInSetB(text[i]);
    check = (check + value * (int(i) + 1)) % 103;
    widths += kCode128Widths[value];
  }
  return widths.append(kCode128Widths[check]).append(kCode128StopWidths);
}

}  // namespace tavix
