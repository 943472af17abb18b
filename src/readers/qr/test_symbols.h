#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <random>
#include <string>
#include <vector>

// For tests: symbols drawn module by module, and as a camera sees them. Shares nothing with the library, so that tests
// of the C functions can use it and no mistake cancels out.

namespace tavix {

struct DrawnSymbol {
  int Side;
  std::vector<uint8_t> Modules;  // row by row, 1 for dark

  uint8_t& At(int x, int y) { return Modules[y * Side + x]; }
  // Paints a square of modules in one colour.
  void Fill(int left, int top, int side, uint8_t dark) {
    for (int y = top; y < top + side; ++y) std::fill_n(&At(left, y), side, dark);
  }
};

// A Micro QR symbol of 11 to 17 modules a side. `bits` are the data and the check codewords, 0 and 1 as text; the
// format word has 15 bits.
inline DrawnSymbol DrawMicroQr(int side, int format_word, const std::string& bits) {
  DrawnSymbol symbol{side, std::vector<uint8_t>(side * side)};
  symbol.Fill(0, 0, 7, 1);
  symbol.Fill(1, 1, 5, 0);
  symbol.Fill(2, 2, 3, 1);
  for (int i = 8; i < side; i += 2) symbol.At(i, 0) = symbol.At(0, i) = 1;
  for (int i = 0; i < 15; ++i) {
    const bool is_dark = format_word >> (14 - i) & 1;
    (i < 8 ? symbol.At(i + 1, 8) : symbol.At(8, 15 - i)) = is_dark;
  }
  const int mask = (format_word ^ 0x4445) >> 10 & 3;
  size_t bit = 0;
  for (int pair = 0; pair < side / 2; ++pair) {
    for (int i = 0; i < side; ++i) {
      const int y = pair % 2 == 0 ? side - 1 - i : i;
      for (int x : {side - 1 - 2 * pair, side - 2 - 2 * pair}) {
        if (y == 0 || (x < 9 && y < 9)) continue;
        const bool inverts[] = {y % 2 == 0, (y / 2 + x / 3) % 2 == 0, (x * y % 2 + x * y % 3) % 2 == 0,
                                ((x + y) % 2 + x * y % 3) % 2 == 0};
        symbol.At(x, y) = (bits.at(bit++) == '1') != inverts[mask];
      }
    }
  }
  return symbol;
}

struct View {
  double ModuleSize = 2;  // pixels
  double Angle = 0;       // degrees clockwise
  double Slant = 0;       // how much smaller the far edge is than the near one: 0.2 for a fifth
  double Bend = 0;        // how far a curved surface lifts the middle of the rows, in modules
  double Wrap = 0;        // how far the symbol reaches around a bottle, in degrees to either side
  double Blur = 0;        // standard deviation in modules
  double Noise = 0;       // standard deviation in gray levels
  double Shade = 0;       // how much of the light is missing at the lower right
};

struct Photograph {
  int Width;
  int Height;
  std::vector<uint8_t> Grays;
};

inline Photograph TakePhotograph(const DrawnSymbol& symbol, const View& view) {
  constexpr int kSamples = 3;  // a pixel and direction
  constexpr int kQuietZone = 4;
  constexpr double kInk = 25, kPaper = 230;
  const double half = symbol.Side / 2.0;
  const double angle = view.Angle * std::numbers::pi / 180;
  const double cosine = std::cos(angle) / view.ModuleSize;
  const double sine = std::sin(angle) / view.ModuleSize;
  // The depth grows along the symbol's rows.
  const double depth = view.Slant / (2 - view.Slant) / half;
  const double reach = (half + kQuietZone) * (std::abs(cosine) + std::abs(sine)) * view.ModuleSize / (1 - depth * half);
  const int side = static_cast<int>(2 * reach * view.ModuleSize);

  std::vector<double> grays(side * side);
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      double& gray = grays[y * side + x];
      for (int sample = 0; sample < kSamples * kSamples; ++sample) {
        const double px = x + (sample % kSamples + 0.5) / kSamples - side / 2.0;
        const double py = y + (sample / kSamples + 0.5) / kSamples - side / 2.0;
        const double seen_column = cosine * px + sine * py;
        const double seen_row = cosine * py - sine * px;
        double column = seen_column / (1 - depth * seen_column);
        if (view.Wrap > 0) {
          const double radius = half / (view.Wrap * std::numbers::pi / 180);
          column = radius * std::asin(std::clamp(column / radius, -1.0, 1.0));
        }
        const double row = seen_row * (1 + depth * column) + view.Bend * (1 - column * column / (half * half));
        const bool is_inside = std::abs(column) < half && std::abs(row) < half;
        const int index = is_inside ? static_cast<int>(row + half) * symbol.Side + static_cast<int>(column + half) : 0;
        gray += (is_inside && symbol.Modules[index] ? kInk : kPaper) / (kSamples * kSamples);
      }
    }
  }

  if (view.Blur > 0) {
    const double deviation = view.Blur * view.ModuleSize;
    const int radius = static_cast<int>(3 * deviation + 1);
    std::vector<double> weights;
    double sum = 0;
    for (int i = -radius; i <= radius; ++i) {
      weights.push_back(std::exp(-i * i / (2 * deviation * deviation)));
      sum += weights.back();
    }
    for (int pass = 0; pass < 2; ++pass) {  // along the rows, turned over each time
      std::vector<double> blurred(grays.size());
      for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
          for (int i = -radius; i <= radius; ++i) {
            blurred[x * side + y] += weights[i + radius] / sum * grays[y * side + std::clamp(x + i, 0, side - 1)];
          }
        }
      }
      grays.swap(blurred);
    }
  }

  std::mt19937 random(1);
  std::normal_distribution<double> noise;
  Photograph photograph{side, side, {}};
  for (int i = 0; i < side * side; ++i) {
    const double light = 1 - view.Shade * (i % side + i / side) / (2.0 * side);
    const double gray = light * grays[i] + view.Noise * noise(random);
    photograph.Grays.push_back(static_cast<uint8_t>(std::clamp(gray + 0.5, 0.0, 255.0)));
  }
  return photograph;
}

}  // namespace tavix
