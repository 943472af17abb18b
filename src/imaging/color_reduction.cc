#include "imaging/color_reduction.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace tavix {
namespace {

constexpr int64_t kMaxReducedPixels = 2'000'000;

struct Color {
  int Red;
  int Green;
  int Blue;

  friend bool operator==(const Color&, const Color&) = default;
};

Color ColorOfPixel(const uint8_t* bgra) { return {bgra[2], bgra[1], bgra[0]}; }

// Collects colours in a tree that branches by one bit of each channel a level, three levels deep. When there are more
// leaves than wanted, neighbouring colours with the fewest pixels are merged.
class ColorQuantizer {
 public:
  explicit ColorQuantizer(size_t max_colors) : max_colors_(max_colors) {}

  void Insert(Color color) {
    Node* node = &root_;
    for (int bit = 7; bit > 4 && !node->IsLeaf; --bit) {
      int index = (color.Red >> bit & 1) * 4 + (color.Green >> bit & 1) * 2 + (color.Blue >> bit & 1);
      std::unique_ptr<Node>& child = node->Children[index];
      if (!child) {
        child = std::make_unique<Node>();
        child->Parent = node;
        child->IsLeaf = bit == 5;
        if (child->IsLeaf) leaves_.push_back(child.get());
      }
      node = child.get();
    }
    node->Add({color.Red, color.Green, color.Blue}, 1);
    while (leaves_.size() > max_colors_ && Merge()) {
    }
  }

  // The mean colours of the leaves.
  std::vector<Color> GetPalette() const {
    std::vector<Color> palette;
    for (const Node* leaf : leaves_) {
      const auto& [red, green, blue] = leaf->Sums;
      int64_t count = leaf->PixelCount;
      palette.push_back(
          {static_cast<int>(red / count), static_cast<int>(green / count), static_cast<int>(blue / count)});
    }
    return palette;
  }

 private:
  struct Node {
    void Add(const std::array<int64_t, 3>& sums, int64_t pixel_count) {
      for (int i = 0; i < 3; ++i) Sums[i] += sums[i];
      PixelCount += pixel_count;
    }

    std::vector<Node*> ExistingChildren() const {
      std::vector<Node*> existing;
      for (const auto& child : Children) {
        if (child) existing.push_back(child.get());
      }
      return existing;
    }

    Node* Parent = nullptr;
    std::array<std::unique_ptr<Node>, 8> Children;
    bool IsLeaf = false;
    std::array<int64_t, 3> Sums{};
    int64_t PixelCount = 0;
  };

  static bool HasFewerPixels(const Node* a, const Node* b) { return a->PixelCount < b->PixelCount; }

  // The parent of leaves alone with the fewest pixels, the first of equal ones in the order of the leaves.
  Node* FindSmallestParent() const {
    Node* smallest = nullptr;
    int64_t smallest_count = 0;
    for (const Node* leaf : leaves_) {
      std::vector<Node*> siblings = leaf->Parent->ExistingChildren();
      if (!std::all_of(siblings.begin(), siblings.end(), [](const Node* node) { return node->IsLeaf; })) continue;
      int64_t count = 0;
      for (const Node* sibling : siblings) count += sibling->PixelCount;
      if (smallest && count >= smallest_count) continue;
      smallest = leaf->Parent;
      smallest_count = count;
    }
    return smallest;
  }

  // Merges the children of one node: into the node itself, or two of them only when that would leave too few leaves.
  bool Merge() {
    Node* parent = FindSmallestParent();
    if (!parent) return false;
    std::vector<Node*> children = parent->ExistingChildren();
    if (leaves_.size() - children.size() + 1 < max_colors_) {
      auto smallest = std::min_element(children.begin(), children.end(), HasFewerPixels);
      Node* merged = *smallest;
      children.erase(smallest);
      MergeInto(**std::max_element(children.begin(), children.end(), HasFewerPixels), merged);
    } else {
      for (Node* child : children) MergeInto(*parent, child);
      parent->IsLeaf = true;
      leaves_.push_back(parent);
    }
    return true;
  }

  void MergeInto(Node& target, Node* leaf) {
    target.Add(leaf->Sums, leaf->PixelCount);
    leaves_.erase(std::find(leaves_.begin(), leaves_.end(), leaf));
    for (auto& child : leaf->Parent->Children) {
      if (child.get() == leaf) {
        child.reset();
        return;
      }
    }
  }

  size_t max_colors_;
  Node root_;
  std::vector<Node*> leaves_;
};

// The index of the nearest palette colour; green differs most to the eye.
size_t FindNearest(const std::vector<Color>& palette, Color color) {
  auto distance = [&](const Color& other) {
    int red = other.Red - color.Red;
    int green = other.Green - color.Green;
    int blue = other.Blue - color.Blue;
    return 299 * red * red + 587 * green * green + 144 * blue * blue;
  };
  size_t nearest = 0;
  for (size_t i = 1; i < palette.size(); ++i) {
    if (distance(palette[i]) < distance(palette[nearest])) nearest = i;
  }
  return nearest;
}

// From 0 to 240.
int Lightness(Color color) {
  auto [darkest, lightest] = std::minmax({color.Red, color.Green, color.Blue});
  return ((darkest + lightest) * 240 + 255) / 510;
}

}  // namespace

canvas::Bitmap ReduceToBlackAndWhite(canvas::Bitmap bitmap, int color_count) {
  int width = bitmap.Width();
  int height = bitmap.Height();
  if (color_count <= 1 || bitmap.IsEmpty() || int64_t{width} * height > kMaxReducedPixels) return bitmap;

  // By columns: which colours merge depends on the order in which they come.
  ColorQuantizer quantizer(color_count);
  for (int x = 0; x < width; ++x) {
    for (int y = 0; y < height; ++y) quantizer.Insert(ColorOfPixel(bitmap.Row(y) + 4 * x));
  }
  std::vector<Color> palette = quantizer.GetPalette();

  std::vector<uint16_t> indexes;  // of the palette colour of every pixel
  std::vector<bool> is_used(palette.size());
  indexes.reserve(static_cast<size_t>(width) * height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      size_t index = FindNearest(palette, ColorOfPixel(bitmap.Row(y) + 4 * x));
      indexes.push_back(static_cast<uint16_t>(index));
      is_used[index] = true;
    }
  }

  int darkest = 240;
  int lightest = 0;
  for (size_t i = 0; i < palette.size(); ++i) {
    if (!is_used[i]) continue;
    darkest = std::min(darkest, Lightness(palette[i]));
    lightest = std::max(lightest, Lightness(palette[i]));
  }
  int sum = darkest + lightest;
  int limit = sum / 2 - sum / 20;
  if (darkest > limit || darkest == lightest) return bitmap;

  canvas::Bitmap result(width, height);
  const uint16_t* index = indexes.data();
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      result.SetColor(x, y, Lightness(palette[*index++]) <= limit ? 0xFF000000 : 0xFFFFFFFF);
    }
  }
  return result;
}

}  // namespace tavix
