#include "imaging/color_reduction.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>
#include <utility>
#include <vector>

namespace tavix {
namespace {

using Rgb = std::array<int, 3>;

// What shows of a premultiplied pixel on white paper.
Rgb ColorOf(const uint8_t* pixel) {
  const int paper = 255 - pixel[3];
  return {pixel[2] + paper, pixel[1] + paper, pixel[0] + paper};
}

// Finds the colors that stand for a picture. The color space is an octree: each level halves all three channels, and a
// node's path has three bits a level. Only the leaves are kept, as few as the palette has colors; an inner node exists
// where there are leaves below it.
class ColorOctree {
 public:
  explicit ColorOctree(int most_leaves) : most_leaves_(most_leaves) {}

  void Insert(const Rgb& color) {
    const int path = PathOf(color);
    auto leaf = std::find_if(leaves_.begin(), leaves_.end(), [&](const Leaf& known) { return known.Covers(path); });
    if (leaf == leaves_.end()) leaf = leaves_.insert(leaf, {kLevels, path, {}, 0});
    leaf->Add(color, 1);
    while (static_cast<int>(leaves_.size()) > most_leaves_) Reduce();
  }

  std::vector<Rgb> GetPalette() const {
    std::vector<Rgb> palette;
    for (const Leaf& leaf : leaves_) {
      palette.push_back({leaf.Sum[0] / leaf.Count, leaf.Sum[1] / leaf.Count, leaf.Sum[2] / leaf.Count});
    }
    return palette;
  }

 private:
  static constexpr int kLevels = 3;

  struct Leaf {
    int Level;
    int Path;
    Rgb Sum;
    int Count;

    bool Covers(int path) const { return path >> 3 * (kLevels - Level) == Path; }
    void Add(const Rgb& sum, int count) {
      for (int i = 0; i < 3; ++i) Sum[i] += sum[i];
      Count += count;
    }
  };

  static int PathOf(const Rgb& color) {
    int path = 0;
    for (int bit = 7; bit > 7 - kLevels; --bit) {
      for (int channel : color) path = path << 1 | (channel >> bit & 1);
    }
    return path;
  }

  // The leaves below the parent of `leaf`, in the order of their paths; none when there are inner nodes among them.
  std::vector<size_t> FindSiblings(const Leaf& leaf) const {
    std::vector<size_t> siblings;
    for (size_t i = 0; i < leaves_.size(); ++i) {
      const Leaf& other = leaves_[i];
      if (other.Level < leaf.Level || other.Path >> 3 * (other.Level - leaf.Level + 1) != leaf.Path >> 3) continue;
      if (other.Level > leaf.Level) return {};
      siblings.push_back(i);
    }
    std::sort(siblings.begin(), siblings.end(), [&](size_t a, size_t b) { return leaves_[a].Path < leaves_[b].Path; });
    return siblings;
  }

  // Joins the siblings that stand for the fewest pixels. When that would leave too few colors, only two of them.
  void Reduce() {
    std::vector<size_t> fewest;
    int least = std::numeric_limits<int>::max();
    for (const Leaf& leaf : leaves_) {
      std::vector<size_t> siblings = FindSiblings(leaf);
      int count = 0;
      for (size_t i : siblings) count += leaves_[i].Count;
      if (siblings.empty() || count >= least) continue;
      least = count;
      fewest = std::move(siblings);
    }
    if (static_cast<int>(leaves_.size() - fewest.size()) + 1 < most_leaves_) {
      auto has_fewer = [&](size_t a, size_t b) { return leaves_[a].Count < leaves_[b].Count; };
      const size_t largest = *std::max_element(fewest.begin(), fewest.end(), has_fewer);
      std::erase(fewest, largest);
      const size_t smallest = *std::min_element(fewest.begin(), fewest.end(), has_fewer);
      leaves_[largest].Add(leaves_[smallest].Sum, leaves_[smallest].Count);
      leaves_.erase(leaves_.begin() + static_cast<ptrdiff_t>(smallest));
      return;
    }
    Leaf parent{leaves_[fewest[0]].Level - 1, leaves_[fewest[0]].Path >> 3, {}, 0};
    for (size_t i : fewest) parent.Add(leaves_[i].Sum, leaves_[i].Count);
    std::erase_if(leaves_,
                  [&](const Leaf& leaf) { return leaf.Level == parent.Level + 1 && leaf.Path >> 3 == parent.Path; });
    leaves_.push_back(parent);
  }

  int most_leaves_;
  std::vector<Leaf> leaves_;
};

// As the eye sees them.
float MeasureDistance(const Rgb& a, const Rgb& b) {
  constexpr std::array<double, 3> kWeights = {0.299, 0.587, 0.144};
  float distance = 0;
  for (int i = 0; i < 3; ++i) distance += static_cast<float>(kWeights[i] * (a[i] - b[i]) * (a[i] - b[i]));
  return distance;
}

// From 0 to 240.
int LightnessOf(const Rgb& color) {
  const auto [least, most] = std::minmax({color[0], color[1], color[2]});
  return ((least + most) * 240 + 255) / 510;
}

// Those on the dark side of the middle between the darkest and the lightest, and clearly so.
std::vector<bool> FindDarkColors(const std::vector<Rgb>& palette, const std::vector<bool>& is_used) {
  int darkest = 240;
  int lightest = 0;
  for (size_t i = 0; i < palette.size(); ++i) {
    if (!is_used[i]) continue;
    darkest = std::min(darkest, LightnessOf(palette[i]));
    lightest = std::max(lightest, LightnessOf(palette[i]));
  }
  const int sum = darkest + lightest;
  std::vector<bool> is_dark;
  for (size_t i = 0; i < palette.size(); ++i) {
    is_dark.push_back(is_used[i] && LightnessOf(palette[i]) <= sum / 2 - sum / 20);
  }
  return is_dark;
}

}  // namespace

bool ReduceToBlackAndWhite(canvas::Bitmap& picture, int palette_size) {
  constexpr int64_t kMostPixels = 2'000'000;
  if (palette_size <= 1 || int64_t{picture.Width()} * picture.Height() > kMostPixels) return false;

  ColorOctree octree(palette_size);
  for (int x = 0; x < picture.Width(); ++x) {
    for (int y = 0; y < picture.Height(); ++y) octree.Insert(ColorOf(picture.Row(y) + 4 * x));
  }
  const std::vector<Rgb> palette = octree.GetPalette();

  std::vector<uint16_t> nearest;
  std::vector<bool> is_used(palette.size());
  for (int y = 0; y < picture.Height(); ++y) {
    for (int x = 0; x < picture.Width(); ++x) {
      const Rgb color = ColorOf(picture.Row(y) + 4 * x);
      const auto best = std::min_element(palette.begin(), palette.end(), [&](const Rgb& a, const Rgb& b) {
        return MeasureDistance(a, color) < MeasureDistance(b, color);
      });
      nearest.push_back(static_cast<uint16_t>(best - palette.begin()));
      is_used[nearest.back()] = true;
    }
  }
  if (std::count(is_used.begin(), is_used.end(), true) < 2) return false;
  const std::vector<bool> is_dark = FindDarkColors(palette, is_used);
  if (std::find(is_dark.begin(), is_dark.end(), true) == is_dark.end()) return false;
  for (size_t i = 0; i < nearest.size(); ++i) {
    canvas::StorePremultiplied(is_dark[nearest[i]] ? 0xFF000000 : 0xFFFFFFFF, picture.Pixels() + 4 * i);
  }
  return true;
}

}  // namespace tavix
