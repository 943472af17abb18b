#include "readers/aztec/blurred_bulls_eye.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <numbers>
#include <optional>
#include <span>

#include "imaging/gray_sampler.h"
#include "readers/matrix/blurred_rings.h"
#include "symbology/aztec_tables.h"

namespace tavix {
namespace {

// Lengths of runs of pixels along a line: the blob, and on both sides the two rings that still show.
struct Runs {
  int Outer[2];
  int Inner[2];
  int Blob;
};

// The blob is three modules wide, the inner ring a little less than one, the outer ring one and a half.
bool LookLikeRings(const Runs& runs) {
  // Shares of the blob, and a pixel.
  constexpr double kLeastInner = 0.2, kMostInner = 0.6, kMostUneven = 0.25;
  constexpr double kLeastOuter = 0.25, kMostOuter = 0.9;
  auto is_longer = [&](int length, double share) { return length > share * runs.Blob + 1; };
  auto is_shorter = [&](int length, double share) { return length < share * runs.Blob - 1; };
  const auto [inner_least, inner_most] = std::minmax(runs.Inner[0], runs.Inner[1]);
  // On one side the ring may run into light modules around the bull's-eye.
  const int outer = std::min(runs.Outer[0], runs.Outer[1]);
  return !is_shorter(inner_least, kLeastInner) && !is_longer(inner_most, kMostInner) &&
         !is_longer(inner_most - inner_least, kMostUneven) && !is_shorter(outer, kLeastOuter) &&
         !is_longer(outer, kMostOuter);
}

// The blob as a line of pixels crosses it.
struct Chord {
  double Middle;
  int Length;
};

// Looks from a pixel in the blob, which is dark for 1. No run is longer than `longest`.
std::optional<Chord> CrossBlob(const DarkPixels::Line& line, int start, int color, int longest) {
  const auto& is_dark = line.Pixels;
  const int length = line.Length;
  if (is_dark[start] != color) return std::nullopt;
  // Moves on to the next pixel of another color, and tells how far that is.
  auto follow = [&](int& place, int step) {
    const int first = place;
    const int run_color = is_dark[first];
    const int end = step > 0 ? std::min(length, first + longest) : std::max(-1, first - longest);
    while (place != end && is_dark[place] == run_color) place += step;
    return std::abs(place - first);
  };
  Runs runs;
  int ends[2] = {start, start};
  runs.Blob = follow(ends[0], -1) + follow(ends[1], 1) - 1;
  if (runs.Blob > longest) return std::nullopt;
  const double middle = (ends[0] + 1 + ends[1]) / 2.0;
  for (int side : {0, 1}) {
    const int step = side == 0 ? -1 : 1;
    for (int* run : {&runs.Inner[side], &runs.Outer[side]}) {
      if (ends[side] < 0 || ends[side] >= length) return std::nullopt;
      *run = follow(ends[side], step);
    }
  }
  if (!LookLikeRings(runs)) return std::nullopt;
  return Chord{middle, runs.Blob};
}

struct Blob {
  Vector2 Center;
  double Size;
};

// Looks along column, row and diagonals through a pixel of the blob, which is about as high as wide and has one center
// for all of them.
std::optional<Blob> LookAround(const DarkPixels& dark, int x, int y, int color, int size) {
  const int longest = 2 * size;
  const std::optional<Chord> column = CrossBlob(dark.GetColumn(x), y, color, longest);
  if (!column) return std::nullopt;
  y = static_cast<int>(column->Middle);
  const std::optional<Chord> row = CrossBlob(dark.GetRow(y), x, color, longest);
  if (!row) return std::nullopt;
  x = static_cast<int>(row->Middle);
  const int before = std::min(x, y);
  const std::optional<Chord> falling = CrossBlob(dark.GetFallingLine(x - before, y - before), before, color, longest);
  if (!falling) return std::nullopt;
  const int below = std::min(x, dark.Height() - 1 - y);
  const std::optional<Chord> rising = CrossBlob(dark.GetRisingLine(x - below, y + below), below, color, longest);
  if (!rising) return std::nullopt;

  constexpr double kDiagonal = std::numbers::sqrt2;       // from one pixel to the next
  constexpr double kMostOblong = 0.3, kMostAside = 0.15;  // of the blob's size, and a pixel
  const auto [least, most] =
      std::minmax({1.0 * row->Length, 1.0 * column->Length, kDiagonal * falling->Length, kDiagonal * rising->Length});
  const double aside =
      kDiagonal * std::max(std::abs(falling->Middle - before - 0.5), std::abs(rising->Middle - below - 0.5));
  if (most - least > kMostOblong * most + 1 || aside > kMostAside * most + 1) return std::nullopt;
  return Blob{{row->Middle, column->Middle}, (least + most) / 2};
}

// The pattern around a blob, whose size tells that of the modules. Nothing when the rings around it are not as light
// and dark as they should be.
std::optional<FinderPattern> LookAtRings(const GrayImage& image, const Blob& blob, bool is_light_on_dark) {
  // Dark pixels are those that are clearly so, and seem to be fewer.
  const double blob_modules = is_light_on_dark ? 2.65 : 3;
  constexpr int kSamples = 32;
  constexpr int kMostWrong = 6;
  constexpr double kInner = 2, kOuter = 3.2;  // modules from the center
  const double module_size = blob.Size / blob_modules;
  int wrong = 0;
  double cosine = 0, sine = 0;
  for (int i = 0; i < kSamples; ++i) {
    const double angle = 2 * std::numbers::pi * i / kSamples;
    const Vector2 way = module_size * Vector2{std::cos(angle), std::sin(angle)};
    const float inner = SampleGray(image, blob.Center + kInner * way);
    const float outer = SampleGray(image, blob.Center + kOuter * way);
    const float difference = is_light_on_dark ? inner - outer : outer - inner;
    if (difference <= 0 && ++wrong > kMostWrong) return std::nullopt;
    // The rings differ most in their corners, which are a quarter turn apart.
    cosine -= difference * std::cos(4 * angle);
    sine -= difference * std::sin(4 * angle);
  }
  const double angle = std::atan2(sine, cosine) / 4;
  const Vector2 across = module_size * Vector2{std::cos(angle), std::sin(angle)};
  return FinderPattern{blob.Center, across, {-across.Y, across.X}};
}

}  // namespace

std::vector<BlurredBullsEye> FindBlurredBullsEyes(const GrayImage& image, const DarkPixels& dark, size_t most) {
  constexpr int kLeastBlob = 7, kMostBlob = 18;  // pixels
  constexpr int kRowStep = 4;                    // several rows cross each blob
  std::vector<BlurredBullsEye> found;
  std::vector<int32_t> edge_places;
  for (int y = 0; y < dark.Height() && found.size() < most; y += kRowStep) {
    const std::span<const int32_t> edges = dark.FindEdges(y, edge_places);
    for (size_t i = 2; i + 3 < edges.size(); ++i) {
      auto run = [&](size_t first) { return edges[first + 1] - edges[first]; };
      const int size = run(i);
      if (size < kLeastBlob || size > kMostBlob) continue;
      if (!LookLikeRings({{run(i - 2), run(i + 2)}, {run(i - 1), run(i + 1)}, size})) continue;
      const int color = i % 2 == 0 ? 1 : 0;
      const std::optional<Blob> blob = LookAround(dark, edges[i] + size / 2, y, color, size);
      if (!blob) continue;
      const bool is_known = std::any_of(found.begin(), found.end(), [&](const BlurredBullsEye& other) {
        return Length(other.Pattern.Center - blob->Center) < blob->Size;
      });
      if (is_known) continue;
      const bool is_light_on_dark = color == 1;
      const std::optional<FinderPattern> pattern = LookAtRings(image, *blob, is_light_on_dark);
      if (pattern) found.push_back({*pattern, is_light_on_dark});
    }
  }
  return found;
}

std::optional<FinderPattern> MeasureBlurredBullsEye(const GrayImage& image, const FinderPattern& guess) {
  constexpr float kMostNoise = 0.05f;
  constexpr int kRadius = 4;  // of the rings of compact symbols, which all others have, too
  constexpr int kSide = 2 * kRadius + 1;
  const KnownModules rings = GatherKnownModules(kSide, kSide, [](int x, int y) {
    return IsAztecPatternDark({x - kRadius, y - kRadius}, true);
  });
  return MeasureBlurredRings(image, guess, rings, kMostNoise);
}

}  // namespace tavix
