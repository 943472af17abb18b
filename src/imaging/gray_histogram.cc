#include "imaging/gray_histogram.h"

#include "imaging/gray_counter.h"

namespace tavix {

GrayHistogram CountGrays(const uint8_t* pixels, int width, int height, ptrdiff_t row_step) {
  // Eight tables pay only when there is much to count.
  if (int64_t{width} * height < 1024) {
    GrayHistogram histogram{};
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) ++histogram[pixels[y * row_step + x]];
    }
    return histogram;
  }

  GrayCounter counter;
  for (int y = 0; y < height; ++y) counter.Add(pixels + y * row_step, width);
  return counter.Total();
}

std::optional<int> FindSplit(std::span<const int32_t> histogram, int64_t more_last) {
  double total = static_cast<double>(more_last);
  double sum = total * static_cast<double>(histogram.size() - 1);
  for (size_t bin = 0; bin < histogram.size(); ++bin) {
    total += histogram[bin];
    sum += 1.0 * bin * histogram[bin];
  }

  std::optional<int> best;
  double best_variance = 0;
  double dark = 0;
  double dark_sum = 0;
  for (size_t bin = 0; bin + 1 < histogram.size(); ++bin) {
    dark += histogram[bin];
    if (dark == 0) continue;
    if (dark == total) break;
    dark_sum += 1.0 * bin * histogram[bin];
    const double light = total - dark;
    const double difference = dark_sum / dark - (sum - dark_sum) / light;
    const double variance = dark * light * (difference * difference);
    if (variance > best_variance) {
      best = static_cast<int>(bin);
      best_variance = variance;
    }
  }
  return best;
}

int GetSplitThreshold(const GrayHistogram& histogram, int64_t more_white) {
  return FindSplit(histogram, more_white).value_or(1) + 1;
}

int GetMiddleThreshold(const GrayHistogram& histogram) {
  int threshold = GetSplitThreshold(histogram);
  for (int value = threshold; value < 256; ++value) {
    if (histogram[value] > 0) return (threshold + value) / 2;
  }
  return 0;
}

}  // namespace tavix
