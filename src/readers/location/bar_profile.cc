#include "readers/location/bar_profile.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <utility>

namespace tavix {
namespace {

constexpr int kPerPixel = BarProfile::kPerPixel;

std::vector<float> AverageRows(const GrayImage& image) {
  std::vector<float> grays(image.Width);
  for (int y = 0; y < image.Height; ++y) {
    const uint8_t* row = image.Row(y);
    for (int x = 0; x < image.Width; ++x) grays[x] += row[x];
  }
  for (float& gray : grays) gray /= static_cast<float>(image.Height);
  return grays;
}

// How light the paper is at each place: as the lightest on either side, or less on the side of a shadow.
std::vector<float> FindPaper(const std::vector<float>& grays, int reach) {
  const int count = static_cast<int>(grays.size());
  std::vector<float> paper(count);
  for (int i = 0; i < count; ++i) {
    const auto place = grays.begin() + i;
    const float before = *std::max_element(place - std::min(reach, i), place + 1);
    const float behind = *std::max_element(place, place + std::min(reach + 1, count - i));
    paper[i] = std::max(std::min(before, behind), 1.0f);
  }
  return paper;
}

// The first places of the clean spaces in front of the bars and behind them, and how long these are at least.
struct QuietZones {
  int Left;
  int Right;
  int Length;
};

// `darkness` beside the paper around each place. The bars lie about between two columns.
std::optional<QuietZones> FindQuietZones(const std::vector<float>& darkness, int first, int last, int share_of_width) {
  constexpr float kLeastContrast = 0.15f;
  constexpr float kPaper = 0.25f;  // of the ink
  constexpr int kShortest = 4 * kPerPixel;
  const float ink = *std::max_element(darkness.begin() + first, darkness.begin() + last);
  if (ink < kLeastContrast) return std::nullopt;

  const int length = std::max((last - first) / share_of_width, kShortest);
  auto find = [&](int from, int step) {
    int clean = 0;
    for (int i = from; i >= 0 && i < static_cast<int>(darkness.size()); i += step) {
      clean = darkness[i] <= kPaper * ink ? clean + 1 : 0;
      if (clean == length) return i - step * (length - 1);
    }
    return -1;
  };
  // The edge of a label may pass for one more bar.
  const int inside = (last - first) / 6;
  const QuietZones zones{find(first + inside, -1), find(last - inside, 1), length};
  if (zones.Left < 0 || zones.Right < 0) return std::nullopt;
  return zones;
}

// Where the bar begins that comes next on the way from a clean space. Blurred bars are nowhere as dark as ink, so it is
// where it is half as dark as in the bar's middle.
float FindEdge(const std::vector<float>& darkness, int from, int step) {
  constexpr float kBar = 0.2f;
  const int last = static_cast<int>(darkness.size()) - 1;
  int middle = from;
  while (middle + step > 0 && middle + step < last &&
         (darkness[middle] < kBar || darkness[middle + step] >= darkness[middle])) {
    middle += step;
  }
  const float half = darkness[middle] / 2;
  int i = middle;
  while (i - step >= 0 && i - step <= last && darkness[i] > half) i -= step;
  const float rise = darkness[i + step] - darkness[i];
  return static_cast<float>(i) + (rise > 0 ? static_cast<float>(step) * (half - darkness[i]) / rise : 0);
}

// `paper`: how light it is at each place; null for paper that is lit evenly, from one clean space to the other.
std::optional<PlacedProfile> CutOut(const std::vector<float>& grays, const QuietZones& zones,
                                    const std::vector<float>* paper) {
  // Right beside the bars it is still blurred.
  auto measure_paper = [&](int from, int step) {
    float sum = 0;
    for (int i = zones.Length / 2; i < zones.Length; ++i) sum += grays[from + i * step];
    return std::max(sum / static_cast<float>(zones.Length - zones.Length / 2), 1.0f);
  };
  const float left_paper = measure_paper(zones.Left, -1);
  const float right_paper = measure_paper(zones.Right, 1);
  const int begin = zones.Left - zones.Length + 1;
  const int end = zones.Right + zones.Length;
  const float width = static_cast<float>(zones.Right - zones.Left);
  PlacedProfile placed{};
  std::vector<float>& darkness = placed.Profile.Darkness;
  for (int i = begin; i < end; ++i) {
    const float share = std::clamp(static_cast<float>(i - zones.Left) / width, 0.0f, 1.0f);
    darkness.push_back(1 - grays[i] / (paper ? (*paper)[i] : left_paper + share * (right_paper - left_paper)));
  }
  const float ink = *std::max_element(darkness.begin(), darkness.end());
  if (ink <= 0) return std::nullopt;
  for (float& value : darkness) value /= ink;

  placed.Profile.First = FindEdge(darkness, zones.Length / 2, 1);
  placed.Profile.Last = FindEdge(darkness, end - begin - 1 - zones.Length / 2, -1);
  if (placed.Profile.Last - placed.Profile.First < width / 2) return std::nullopt;
  placed.FirstColumn = static_cast<float>(begin) + placed.Profile.First;
  placed.LastColumn = static_cast<float>(begin) + placed.Profile.Last;
  return placed;
}

}  // namespace

BarProfile BarProfile::Reversed() const {
  BarProfile reversed;
  reversed.Darkness.assign(Darkness.rbegin(), Darkness.rend());
  const float end = static_cast<float>(Darkness.size()) - 1;
  reversed.First = end - Last;
  reversed.Last = end - First;
  return reversed;
}

std::vector<PlacedProfile> MeasureProfiles(const StraightBars& bars) {
  const int first = bars.FirstColumn();
  const int last = bars.LastColumn();
  const std::vector<float> grays = AverageRows(bars.Image());
  const std::vector<float> paper = FindPaper(grays, (last - first) / 12 + 8 * kPerPixel);
  std::vector<float> darkness(grays.size());
  for (size_t i = 0; i < grays.size(); ++i) darkness[i] = 1 - grays[i] / paper[i];

  // Ten modules of paper are a fifth of a short symbol's width and a twentieth of a long one's.
  std::vector<QuietZones> all_zones;
  for (int share_of_width : {25, 15, 10}) {
    const std::optional<QuietZones> zones = FindQuietZones(darkness, first, last, share_of_width);
    if (zones && std::none_of(all_zones.begin(), all_zones.end(), [&](const QuietZones& known) {
          return known.Left == zones->Left && known.Right == zones->Right;
        })) {
      all_zones.push_back(*zones);
    }
  }
  std::vector<PlacedProfile> profiles;
  for (const std::vector<float>* light : {static_cast<const std::vector<float>*>(nullptr), &paper}) {
    for (const QuietZones& zones : all_zones) {
      if (std::optional<PlacedProfile> profile = CutOut(grays, zones, light)) profiles.push_back(std::move(*profile));
    }
  }
  return profiles;
}

}  // namespace tavix
