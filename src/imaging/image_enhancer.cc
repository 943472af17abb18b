#include "imaging/image_enhancer.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <vector>

#include "imaging/gray_image_ops.h"
#include "imaging/local_range_map.h"
#include "imaging/window_extremes.h"

namespace tavix {
namespace {

constexpr uint8_t kOutside = 255;  // the image lies on white
constexpr int kResponseLimit = 12 * 255 / 2;

// Weights (1 2 1) from above to below.
void SumColumns(int16_t* __restrict sums, const uint8_t* __restrict above, const uint8_t* __restrict row,
                const uint8_t* __restrict below, int width) {
  for (int x = 0; x < width; ++x) sums[x] = above[x] + 2 * row[x] + below[x];
}

// Weights (1 2 1) along the row, less 16 times the pixel: how much brighter the eight neighbours are. Half of it,
// rounded up, or toward 0 when negative.
void RespondRow(int16_t* __restrict responses, const int16_t* __restrict left_sums, const uint8_t* __restrict row,
                int width) {
  for (int x = 0; x < width; ++x) {
    int16_t response = left_sums[x] + 2 * left_sums[x + 1] + left_sums[x + 2] - 16 * row[x];
    responses[x] = static_cast<int16_t>(response + 1) / 2;
  }
}

// The Laplacian responses of an image, row by row. Three passes need them; computing them again is cheaper than keeping
// a plane of them.
class LaplacianRows {
 public:
  explicit LaplacianRows(const GrayImage& image)
      : image_(image), outside_(image.Width, kOutside), sums_(image.Width + 2, 4 * kOutside), responses_(image.Width) {}

  const int16_t* GetRow(int y) {
    const uint8_t* above = y > 0 ? image_.Row(y - 1) : outside_.data();
    const uint8_t* below = y + 1 < image_.Height ? image_.Row(y + 1) : outside_.data();
    SumColumns(sums_.data() + 1, above, image_.Row(y), below, image_.Width);
    RespondRow(responses_.data(), sums_.data(), image_.Row(y), image_.Width);
    return responses_.data();
  }

 private:
  const GrayImage& image_;
  std::vector<uint8_t> outside_;
  std::vector<int16_t> sums_;
  std::vector<int16_t> responses_;
};

// The least and the greatest of some whole numbers.
struct Range {
  int Least;
  int Greatest;

  // To 0 to 255; a single value has nowhere to go.
  int Spread(int value) const { return (value - Least) * 255 / (Greatest - Least); }
  bool IsSingle() const { return Least >= Greatest; }
};

void WidenRange(int16_t& least, int16_t& greatest, const int16_t* responses, int width) {
  int16_t low = least;
  int16_t high = greatest;
  for (int x = 0; x < width; ++x) {
    low = std::min(low, responses[x]);
    high = std::max(high, responses[x]);
  }
  least = low;
  greatest = high;
}

Range FindResponseRange(const GrayImage& image, LaplacianRows& laplacian) {
  int16_t least = kResponseLimit;
  int16_t greatest = -kResponseLimit;
  for (int y = 0; y < image.Height; ++y) WidenRange(least, greatest, laplacian.GetRow(y), image.Width);
  return {least, greatest};
}

// A sharpened value is the pixel less its response spread over 0 to 255; 255 more, so that it is an index.
constexpr int kSharpenedCount = 511;

void SharpenRow(uint16_t* __restrict sharpened, const uint8_t* __restrict pixels, const int16_t* __restrict responses,
                int width, int least, float factor) {
  for (int x = 0; x < width; ++x) {
    // Half a step more than the product: no whole number is missed by rounding.
    const float spread = (static_cast<float>(responses[x] - least) * 255 + 0.5f) * factor;
    sharpened[x] = static_cast<uint16_t>(pixels[x] + 255 - static_cast<int>(spread));
  }
}

// The sharpened values of an image, row by row.
class SharpenedRows {
 public:
  explicit SharpenedRows(const GrayImage& image)
      : image_(image),
        laplacian_(image),
        responses_(FindResponseRange(image, laplacian_)),
        factor_(responses_.IsSingle() ? 0 : 1 / static_cast<float>(responses_.Greatest - responses_.Least)),
        sharpened_(image.Width) {}

  const uint16_t* GetRow(int y) {
    SharpenRow(sharpened_.data(), image_.Row(y), laplacian_.GetRow(y), image_.Width, responses_.Least, factor_);
    return sharpened_.data();
  }

 private:
  const GrayImage& image_;
  LaplacianRows laplacian_;
  Range responses_;
  float factor_;
  std::vector<uint16_t> sharpened_;
};

std::array<int32_t, kSharpenedCount> CountSharpened(const GrayImage& image, SharpenedRows& rows, int sample_step) {
  // Neighbouring pixels are often equal: four tables in turn, so that none waits for the addition before.
  std::array<std::array<int32_t, kSharpenedCount>, 4> counts{};
  for (int y = 0; y < image.Height; y += sample_step) {
    const uint16_t* sharpened = rows.GetRow(y);
    for (int x = 0; x < image.Width; ++x) ++counts[x % 4][sharpened[x]];
  }
  for (int value = 0; value < kSharpenedCount; ++value) {
    counts[0][value] += counts[1][value] + counts[2][value] + counts[3][value];
  }
  return counts[0];
}

// The gray value of each sharpened one: spread over 0 to 255, and once more after 3 % are cut off at either end.
std::array<uint8_t, kSharpenedCount> GetGrays(const std::array<int32_t, kSharpenedCount>& counts) {
  auto occurs = [](int32_t count) { return count > 0; };
  Range used = {static_cast<int>(std::find_if(counts.begin(), counts.end(), occurs) - counts.begin()),
                static_cast<int>(counts.rend() - std::find_if(counts.rbegin(), counts.rend(), occurs)) - 1};
  std::array<uint8_t, kSharpenedCount> grays;
  GrayHistogram histogram{};
  for (int value = 0; value < kSharpenedCount; ++value) {
    grays[value] =
        used.IsSingle() ? std::max(value - 255, 0) : used.Spread(std::clamp(value, used.Least, used.Greatest));
    histogram[grays[value]] += counts[value];
  }
  std::array<uint8_t, 256> stretch = LocalRangeMap::ContrastStretch(histogram, 0.03f);
  for (uint8_t& gray : grays) gray = stretch[gray];
  return grays;
}

}  // namespace

GrayImage ImageEnhancer::Sharpen(const GrayImage& image, int sample_step) {
  if (image.IsEmpty()) return {};
  SharpenedRows rows(image);
  const std::array<uint8_t, kSharpenedCount> grays = GetGrays(CountSharpened(image, rows, sample_step));
  GrayImage result(image.Width, image.Height, kUnfilled);
  for (int y = 0; y < image.Height; ++y) {
    const uint16_t* sharpened = rows.GetRow(y);
    uint8_t* row = result.Row(y);
    for (int x = 0; x < image.Width; ++x) row[x] = grays[sharpened[x]];
  }
  return result;
}

GrayImage ImageEnhancer::EvenLight(const GrayImage& image, int radius) {
  constexpr int kPaper = 220;
  constexpr int kDarkest = 8;  // of paper that shows anything
  const GrayImage smooth = GrayImageOps::BoxBlur(image, 1);
  GrayImage result(image.Width, image.Height, kUnfilled);
  WindowExtremes<Greatest> lightest(smooth, radius);
  for (int y = 0; y < result.Height; ++y) std::copy_n(lightest.NextRow(), result.Width, result.Row(y));
  result = GrayImageOps::BoxBlur(result, radius);
  std::ranges::transform(image.Pixels, result.Pixels, result.Pixels.begin(), [&](int gray, int paper) {
    return static_cast<uint8_t>(std::min(gray * kPaper / std::max(paper, kDarkest), 255));
  });
  return result;
}

float ImageEnhancer::GetPeakMassFraction(std::span<const int32_t> histogram) {
  float total = static_cast<float>(std::accumulate(histogram.begin(), histogram.end(), int64_t{0}));
  float crowded = total * 0.05f * 2;
  int64_t peak = 0;
  for (size_t bin = 0; bin + 1 < histogram.size(); bin += 2) {
    int32_t count = histogram[bin] + histogram[bin + 1];
    if (count >= crowded) peak += count;
  }
  return static_cast<float>(peak) / total;
}

bool ImageEnhancer::IsSpreadHistogram(const GrayImage& image, int sample_step) {
  const int rows = (image.Height + sample_step - 1) / sample_step;
  return GetPeakMassFraction(
             CountGrays(image.Pixels.data(), image.Width, rows, ptrdiff_t{sample_step} * image.Width)) <= 0.45f;
}

}  // namespace tavix
