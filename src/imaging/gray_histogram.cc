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

int GetSplitThreshold(const GrayHistogram& histogram, int64_t more_white) {
  double total = static_cast<double>(more_white);
  double sum = 255 * total;
  for (int value = 0; value < 256; ++value) {
    total += histogram[value];
    sum += 1.0 * value * histogram[value];
  }

  int best = 1;
  double best_variance = -1;
  double dark = 0;
  double dark_sum = 0;
  for (int value = 0; value < 255; ++value) {
    dark += histogram[value];
    if (dark == 0) continue;
    if (dark == total) break;
    dark_sum += 1.0 * value * histogram[value];
    double light = total - dark;
    double difference = dark_sum / dark - (sum - dark_sum) / light;
    double variance = dark * light * (difference * difference);
    if (variance > best_variance) {
      best = value;
      best_variance = variance;
    }
  }
  return best + 1;
}

int GetMiddleThreshold(const GrayHistogram& histogram) {
  int threshold = GetSplitThreshold(histogram);
  for (int value = threshold; value < 256; ++value) {
    if (histogram[value] > 0) return (threshold + value) / 2;
  }
  return 0;
}

}  // namespace tavix
