#include "encoders/qr/qr_symbol_builder.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstdlib>
#include <limits>
#include <span>

#include "symbology/qr_layout.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace {

constexpr int kMaxSide = QrSide(kQrMaxVersion);
constexpr int kMaskPeriod = 12;  // every mask repeats after 12 rows and after 12 columns

// 64 columns of a symbol, one word a row. What happens along columns is found by comparing words, 64 columns at once.
using Strip = std::array<uint64_t, kMaxSide>;
using Strips = std::array<Strip, (kMaxSide + 63) / 64>;

// The modules of a symbol, 1 for dark, also turned over its diagonal, so that rows can be judged like columns.
struct Modules {
  Strips Upright = {};
  Strips Turned = {};

  void Darken(int x, int y) {
    Upright[x / 64][y] |= uint64_t{1} << x % 64;
    Turned[y / 64][x] |= uint64_t{1} << y % 64;
  }
  bool IsDark(int x, int y) const { return Upright[x / 64][y] >> x % 64 & 1; }
};

// The modules that a mask inverts, in the first rows and, turned, in the first columns.
const Modules& InvertedBy(int mask) {
  static const std::array<Modules, 8> masks = [] {
    std::array<Modules, 8> all;
    for (int mask = 0; mask < 8; ++mask) {
      for (int i = 0; i < kMaskPeriod; ++i) {
        for (int j = 0; j < kMaxSide; ++j) {
          if (QrMaskInverts(mask, j, i)) all[mask].Upright[j / 64][i] |= uint64_t{1} << j % 64;
          if (QrMaskInverts(mask, i, j)) all[mask].Turned[j / 64][i] |= uint64_t{1} << j % 64;
        }
      }
    }
    return all;
  }();
  return masks[mask];
}

// --- Drawing ---------------------------------------------------------------------------------------------------------

void DrawWord(Modules& modules, std::span<const Point> places, uint32_t word) {
  for (size_t i = 0; i < places.size(); ++i) {
    if (word >> (places.size() - 1 - i) & 1) modules.Darken(places[i].X, places[i].Y);
  }
}

void Invert(Strips& modules, const Strips& mask, const Strips& data, int side) {
  for (size_t strip = 0; strip < modules.size(); ++strip) {
    for (int i = 0; i < side; ++i) modules[strip][i] ^= mask[strip][i % kMaskPeriod] & data[strip][i];
  }
}

// --- Judging ---------------------------------------------------------------------------------------------------------

// Of the eight masks the one with the least penalty is drawn.

// Penalties for what runs along the columns of a strip. `used` has a 1 for each column that is part of the symbol.
int PenaltyAlongColumns(const Strip& rows, int side, uint64_t used) {
  int penalty = 0;
  // Five equal modules or more in a line: their number less 2. Such a run of n has n - 4 places where five begin.
  uint64_t five_begin_above = 0;
  for (int i = 0; i + 4 < side; ++i) {
    const uint64_t any = rows[i] | rows[i + 1] | rows[i + 2] | rows[i + 3] | rows[i + 4];
    const uint64_t all = rows[i] & rows[i + 1] & rows[i + 2] & rows[i + 3] & rows[i + 4];
    const uint64_t five_begin = (all | ~any) & used;
    penalty += std::popcount(five_begin) + 2 * std::popcount(five_begin & ~five_begin_above);
    five_begin_above = five_begin;
  }
  // The cross section of a finder with four light modules before or behind it.
  auto are_light = [&](int first) {
    return first < 0 || first + 4 > side ? 0 : ~(rows[first] | rows[first + 1] | rows[first + 2] | rows[first + 3]);
  };
  for (int i = 0; i + 7 <= side; ++i) {
    const uint64_t finder =
        rows[i] & ~rows[i + 1] & rows[i + 2] & rows[i + 3] & rows[i + 4] & ~rows[i + 5] & rows[i + 6];
    penalty += 40 * std::popcount(finder & (are_light(i - 4) | are_light(i + 7)));
  }
  return penalty;
}

// Penalties for 2 x 2 squares of one color and for too many dark or light modules.
int PenaltyOfAreas(const Strips& modules, int side) {
  int squares = 0;
  int dark = 0;
  for (int first = 0; first < side; first += 64) {
    const Strip& strip = modules[first / 64];
    // Each row beside itself, one module to the left.
    auto beside = [&](int i) { return strip[i] >> 1 | (first + 64 < side ? modules[first / 64 + 1][i] << 63 : 0); };
    const int pairs = std::min(64, side - 1 - first);
    const uint64_t has_neighbor = pairs == 64 ? ~uint64_t{0} : (uint64_t{1} << pairs) - 1;
    uint64_t any_above = ~uint64_t{0};
    uint64_t all_above = 0;
    for (int i = 0; i < side; ++i) {
      const uint64_t any = strip[i] | beside(i);
      const uint64_t all = strip[i] & beside(i);
      squares += std::popcount(((all & all_above) | ~(any | any_above)) & has_neighbor);
      dark += std::popcount(strip[i]);
      any_above = any;
      all_above = all;
    }
  }
  // 10 for each full 5 % by which the dark share differs from one half.
  const int modules_off_balance = std::abs(2 * dark - side * side);
  return 3 * squares + modules_off_balance * 10 / (side * side) * 10;
}

int Penalty(const Modules& modules, int side) {
  int penalty = PenaltyOfAreas(modules.Upright, side);
  for (int first = 0; first < side; first += 64) {
    const uint64_t used = side - first >= 64 ? ~uint64_t{0} : (uint64_t{1} << (side - first)) - 1;
    penalty += PenaltyAlongColumns(modules.Upright[first / 64], side, used) +
               PenaltyAlongColumns(modules.Turned[first / 64], side, used);
  }
  return penalty;
}

}  // namespace

std::string BuildQrSymbol(const QrSymbolData& data, QRCodeECL level) {
  const int side = QrSide(data.Version);
  Modules unmasked;
  for (Point module : QrDarkPatternModules(data.Version)) unmasked.Darken(module.X, module.Y);
  Modules data_modules;
  size_t bit = 0;
  for (Point module : QrDataModules(data.Version)) {
    data_modules.Darken(module.X, module.Y);
    // The modules behind the last codeword are light.
    if (bit < 8 * data.Codewords.size() && data.Codewords[bit / 8] >> (7 - bit % 8) & 1) {
      unmasked.Darken(module.X, module.Y);
    }
    ++bit;
  }

  Modules best;
  int least_penalty = std::numeric_limits<int>::max();
  for (int mask = 0; mask < 8; ++mask) {
    Modules masked = unmasked;
    Invert(masked.Upright, InvertedBy(mask).Upright, data_modules.Upright, side);
    Invert(masked.Turned, InvertedBy(mask).Turned, data_modules.Turned, side);
    const uint32_t word = kQrFormatWords[QrFormatValue(static_cast<int>(level), mask)];
    DrawWord(masked, QrFormatModulesAtTopLeft(), word);
    DrawWord(masked, QrFormatModulesAtOtherFinders(side), word);
    const int penalty = Penalty(masked, side);
    if (penalty < least_penalty) {
      least_penalty = penalty;
      best = masked;
    }
  }

  std::string pattern;
  pattern.reserve(static_cast<size_t>(side) * (side + 1));
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) pattern += best.IsDark(x, y) ? '1' : '0';
    pattern += '\n';
  }
  return pattern;
}

}  // namespace tavix
