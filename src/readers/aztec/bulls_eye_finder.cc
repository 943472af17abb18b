#include "readers/aztec/bulls_eye_finder.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <initializer_list>
#include <optional>

#include "imaging/gray_sampler.h"

namespace tavix {
namespace {

constexpr double kLeastModule = 1.5;
constexpr double kMostModule = 6;

// Whether the runs have the same length, or all but the middle one, which is three times as long. Ink and exposure
// widen the dark ones at the cost of the light ones, so a pair tells more than a single run.
template <size_t kCount>
bool AreEqual(const std::array<int, kCount>& runs, int middle_modules = 1) {
  constexpr int kMiddle = kCount / 2;
  const int modules = static_cast<int>(kCount) - 1 + middle_modules;
  int total = 0;
  for (int run : runs) total += run;
  // All in parts of a pixel, as many as there are modules.
  constexpr int kSlack = 3;
  for (int i = 0; i < static_cast<int>(kCount); ++i) {
    const int expected = i == kMiddle ? middle_modules : 1;
    if (std::abs(modules * runs[i] - expected * total) > total * 6 / 10 + kSlack) return false;
  }
  for (int i = 0; i + 1 < static_cast<int>(kCount); ++i) {
    const int expected = i == kMiddle || i + 1 == kMiddle ? 1 + middle_modules : 2;
    if (std::abs(modules * (runs[i] + runs[i + 1]) - expected * total) > total * 4 / 10 + kSlack) return false;
  }
  return true;
}

// What a line of pixels shows of a bull's-eye.
enum class Sight { Whole, HalfHidden, CoreHidden };

struct CrossSection {
  Sight What;
  double Center;
  double ModuleLength;
};

// The places where the runs on either side of a core end, the core's own ends first.
struct Arms {
  std::array<int, 4> Before;
  std::array<int, 4> Behind;
};

std::optional<CrossSection> MatchArms(const Arms& arms) {
  const auto& a = arms.Before;
  const auto& b = arms.Behind;
  const int core = b[0] - a[0];
  const std::array<int, 7> all = {a[2] - a[3], a[1] - a[2], a[0] - a[1], core, b[1] - b[0], b[2] - b[1], b[3] - b[2]};
  if (AreEqual(all)) return CrossSection{Sight::Whole, (a[3] + b[3]) / 2.0, (b[3] - a[3]) / 7.0};
  const double middle = (a[0] + b[0]) / 2.0;
  if (AreEqual(std::array<int, 4>{all[0], all[1], all[2], core})) {
    return CrossSection{Sight::HalfHidden, middle, (b[0] - a[3]) / 4.0};
  }
  if (AreEqual(std::array<int, 4>{core, all[4], all[5], all[6]})) {
    return CrossSection{Sight::HalfHidden, middle, (b[3] - a[0]) / 4.0};
  }
  if (AreEqual(std::array<int, 5>{all[1], all[2], core, all[4], all[5]}, 3)) {
    return CrossSection{Sight::CoreHidden, (a[2] + b[2]) / 2.0, (b[2] - a[2]) / 7.0};
  }
  return std::nullopt;
}

// The runs along a line of pixels, seen from one in the core.
std::optional<CrossSection> CrossBullsEye(const DarkPixels::Line& line, int start, int longest_run) {
  const auto [is_dark, length] = line;
  Arms arms;
  for (int side = 0; side < 2; ++side) {
    const int step = side == 0 ? -1 : 1;
    int place = start;
    for (int ring = 0; ring < 4; ++ring) {
      const int color = is_dark[start] ^ (ring & 1);
      // The core may be hidden together with the ring around it; what is longer than that ends the search.
      const int limit = ring == 0 ? 2 * longest_run : longest_run;
      int count = 0;
      for (; place >= 0 && place < length && is_dark[place] == color && count <= limit; ++count) place += step;
      if (ring == 0 && count > limit) return std::nullopt;
      (side == 0 ? arms.Before : arms.Behind)[ring] = side == 0 ? place + 1 : place;
    }
  }
  return MatchArms(arms);
}

struct Sighting {
  Vector2 Center;
  double ModuleLength;
  bool IsClear;  // nearly all lines through it are whole
};

// Looks along the column and the diagonals through what row y shows.
std::optional<Sighting> LookCloser(const DarkPixels& dark, const CrossSection& row, int y) {
  constexpr int kLeastEvidence = 6;  // a line that is half hidden counts once, all others twice
  constexpr int kClearLines = 4;     // stripes show three
  const int longest = static_cast<int>(2.2 * row.ModuleLength) + 2;
  int evidence = 0;
  int whole = 0;
  auto add = [&](const std::optional<CrossSection>& line) {
    if (line) evidence += line->What == Sight::HalfHidden ? 1 : 2;
    whole += line && line->What == Sight::Whole;
  };
  const int x = static_cast<int>(row.Center);
  const auto column = CrossBullsEye(dark.GetColumn(x), y, longest);
  add(row);
  add(column);
  if (evidence + 4 < kLeastEvidence) return std::nullopt;
  const double center = column ? column->Center : y + 0.5;
  const int middle = static_cast<int>(center);
  const int before = std::min(x, middle);
  const int below = std::min(x, dark.Height() - 1 - middle);
  add(CrossBullsEye(dark.GetFallingLine(x - before, middle - before), before, longest));
  if (evidence + 2 < kLeastEvidence) return std::nullopt;
  add(CrossBullsEye(dark.GetRisingLine(x - below, middle + below), below, longest));
  if (evidence < kLeastEvidence) return std::nullopt;
  const double length = std::max(row.ModuleLength, column ? column->ModuleLength : 0);
  return Sighting{{row.Center, center}, length, whole >= kClearLines};
}

bool IsLighterInTheMiddle(const GrayImage& image, const Sighting& sighting) {
  constexpr float kLeastDifference = 3;  // gray levels: blur leaves no more of a single module
  const double step = sighting.ModuleLength;
  float around = 0;
  for (Vector2 way : {Vector2{step, 0}, Vector2{-step, 0}, Vector2{0, step}, Vector2{0, -step}}) {
    around += SampleGray(image, sighting.Center + way) / 4;
  }
  return SampleGray(image, sighting.Center) >= around + kLeastDifference;
}

bool Overlap(const BullsEye& bulls_eye, Vector2 place) {
  return Length(place - bulls_eye.Pattern.Center) < 4 * bulls_eye.Pattern.ModuleSize();
}

// Whether the place belongs to one that is seen so well that nothing better can come.
bool IsSettled(const std::vector<BullsEye>& all, Vector2 place) {
  constexpr int kFewWrong = 6;
  return std::any_of(all.begin(), all.end(),
                     [&](const BullsEye& known) { return known.WrongModules <= kFewWrong && Overlap(known, place); });
}

// Rings that are seen a ring too far to one side look much like the right ones: of those that overlap, the best stays.
void AddIfBetter(std::vector<BullsEye>& found, const BullsEye& bulls_eye) {
  for (const BullsEye& known : found) {
    if (Overlap(known, bulls_eye.Pattern.Center) && known.WrongModules <= bulls_eye.WrongModules) return;
  }
  std::erase_if(found, [&](const BullsEye& known) { return Overlap(known, bulls_eye.Pattern.Center); });
  found.push_back(bulls_eye);
}

}  // namespace

std::vector<BullsEye> FindBullsEyes(const GrayImage& image, const DarkPixels& dark, const std::vector<BullsEye>& known,
                                    bool finds_hidden) {
  std::vector<int32_t> edge_places;
  std::vector<BullsEye> found;
  // Noise looks like rings everywhere. What can't be measured is counted, and where it is more than there is room for
  // symbols, only clear ones are looked at.
  constexpr double kLeastRoom = 400;
  constexpr double kPixelsPerFailure = 5000;
  constexpr double kMostCrowded = 6;
  int failures = 0;
  constexpr size_t kMost = 5000;  // more is a wallpaper
  for (int y = 0; y < dark.Height() && found.size() + known.size() < kMost; ++y) {
    const std::span<const int32_t> edges = dark.FindEdges(y, edge_places);
    for (size_t i = 3; i + 4 < edges.size(); ++i) {
      const int32_t* core = &edges[i];       // where it begins and ends
      const int pairs = core[3] - core[-2];  // cheap to test, and hardly ever right in mere texture
      if (pairs < 5 * kLeastModule || pairs > 7 * kMostModule) continue;
      if (!finds_hidden && 5 * std::abs((core[3] - core[1]) - (core[0] - core[-2])) > pairs + 10) continue;
      const std::optional<CrossSection> row =
          MatchArms({{core[0], core[-1], core[-2], core[-3]}, {core[1], core[2], core[3], core[4]}});
      if (!row || row->ModuleLength < kLeastModule || row->ModuleLength > kMostModule) continue;
      const double crowding = failures / (kLeastRoom + 1.0 * y * dark.Width() / kPixelsPerFailure);
      const bool is_crowded = crowding > 1;
      if (crowding > kMostCrowded) break;  // the rows below have more room
      if ((is_crowded || !finds_hidden) && row->What == Sight::HalfHidden) continue;
      const std::optional<Sighting> sighting = LookCloser(dark, *row, y);
      if (!sighting || IsSettled(known, sighting->Center) || IsSettled(found, sighting->Center)) continue;
      // A hidden core looks like the ring around it.
      const bool is_run_light = i % 2 == 1;
      const bool is_light_on_dark = is_run_light != (row->What == Sight::CoreHidden);
      // The target of a QR Code looks the same, but for its dark middle.
      if (is_light_on_dark && !is_run_light && !IsLighterInTheMiddle(image, *sighting)) continue;
      const std::optional<BullsEye> bulls_eye =
          MeasureBullsEye(image, sighting->Center, 1.6 * sighting->ModuleLength, is_light_on_dark);
      if (bulls_eye) {
        AddIfBetter(found, *bulls_eye);
      } else {
        ++failures;
      }
    }
  }
  return found;
}

}  // namespace tavix
