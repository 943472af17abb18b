#include "imaging/scale_space_detector.h"

#include <gmock/gmock.h>

#include <cmath>

#include "imaging/dark_components.h"
#include "imaging/gray_image_ops.h"
#include "imaging/image_binarizer.h"
#include "imaging/window_test_helpers.h"

namespace tavix {
namespace {

using testing::Each;

constexpr int kRadius = 30;

// 0 where a pixel's direct neighbourhood has high contrast, else 255.
GrayImage GetContrastMask(const GrayImage& image) {
  GrayImage contrast = MakeImage(image.Width, image.Height, [&](int x, int y) {
    auto [least, greatest] = std::ranges::minmax(GetWindow(image, x, y, 1));
    float low = least;
    float high = greatest;
    return static_cast<int>(std::min((high - low) / (low + high + 0.001f) * 255 + 0.5f, 255.0f));
  });
  GrayImage mask = ImageBinarizer::BinarizeOtsu(contrast);
  for (uint8_t& pixel : mask.Pixels) pixel = 255 - pixel;
  return mask;
}

// The thresholds that the surroundings of high contrast give; 0 where a pixel is not dark.
GrayImage GetBaseThresholds(const GrayImage& image) {
  GrayImage mask = GetContrastMask(image);
  FloatImage values(image.Width, image.Height);
  FloatImage means(image.Width, image.Height);
  FloatImage squares(image.Width, image.Height);
  IntImage counts(image.Width, image.Height);
  for (size_t i = 0; i < mask.Pixels.size(); ++i) values.Pixels[i] = mask.Pixels[i] == 0 ? image.Pixels[i] / 255.0f : 0;
  for (int y = 0; y < image.Height; ++y) {
    for (int x = 0; x < image.Width; ++x) {
      std::vector<uint8_t> window = GetWindow(mask, x, y, kRadius);
      counts.Row(y)[x] = std::max<int>(1, std::count(window.begin(), window.end(), 0));
      means.Row(y)[x] = GetWindowMean(values, x, y, kRadius) * window.size() / counts.Row(y)[x];
      float distance = values.Row(y)[x] - means.Row(y)[x];
      squares.Row(y)[x] = mask.Row(y)[x] == 0 ? distance * distance : 0;
    }
  }
  return MakeImage(image.Width, image.Height, [&](int x, int y) {
    float deviation = static_cast<float>(std::sqrt(static_cast<double>(GetWindowMean(squares, x, y, kRadius))));
    float threshold = means.Row(y)[x] + 0.5f * deviation;
    bool dark = counts.Row(y)[x] >= 90 && image.Row(y)[x] / 255.0f <= threshold;
    return dark ? static_cast<int>(std::min(255.0f, threshold * 255 + 0.5f)) : 0;
  });
}

GrayImage DetectLiterally(const GrayImage& image) {
  GrayImage thresholds = GetBaseThresholds(image);
  GrayImage level = image.Clone();
  for (auto [scale, least, most] : {std::tuple(2, 586, 10418), {4, 2344, image.Width * image.Height}}) {
    level = GrayImageOps::DownsampleBlockMean(
        GrayImageOps::Crop(level, {0, 0, level.Width / 2 * 2, level.Height / 2 * 2}), 2);
    GrayImage level_thresholds = MakeImage(level.Width, level.Height, [&](int x, int y) {
      auto [low, high] = std::ranges::minmax(GetWindow(level, x, y, kRadius));
      float range = (high - low) * (255 - level.Row(y)[x]) / 255.0f;
      return static_cast<int>(std::min((GetWindowMean(level, x, y, kRadius) + range) * 0.52f + 0.5f, 255.0f));
    });
    DarkComponents blobs(MakeImage(level.Width, level.Height, [&](int x, int y) {
      return level.Row(y)[x] <= level_thresholds.Row(y)[x] ? 0 : 255;
    }));
    for (const DarkRun& run : blobs.Runs) {
      int size = blobs.Components[run.Component].PixelCount;
      if (size < least || size > most) continue;
      for (int y = run.Y * scale; y < (run.Y + 1) * scale; ++y) {
        for (int x = run.Start * scale; x < run.End * scale; ++x) {
          thresholds.Row(y)[x] = level_thresholds.Row(run.Y)[x / scale];
        }
      }
    }
  }
  return MakeImage(image.Width, image.Height,
                   [&](int x, int y) { return image.Row(y)[x] > thresholds.Row(y)[x] ? 255 : 0; });
}

TEST(ScaleSpaceDetector, BinarizesAsIfThresholdByThreshold) {
  std::vector<GrayImage> images;
  images.push_back(MakeRandomImage(97, 89));
  images.push_back(MakeRandomImage(130, 61, 23));
  images.push_back(MakeRandomImage(3, 70, 2));
  images.push_back(MakeRandomImage(1, 1));
  for (const GrayImage& image : images) {
    EXPECT_EQ(ScaleSpaceDetector::Detect(image).Pixels, DetectLiterally(image).Pixels)
        << image.Width << " x " << image.Height;
  }
}

TEST(ScaleSpaceDetector, ReadsBarsAcrossAShadow) {
  // Bars at half the light around them, while the light itself falls to a third from left to right.
  GrayImage image = MakeImage(600, 200, [](int x, int) { return (240 - x * 160 / 600) / (x / 8 % 2 + 1); });
  GrayImage binary = ScaleSpaceDetector::Detect(image);
  int wrong = 0;
  for (int x = 0; x < image.Width; ++x) wrong += binary.Row(100)[x] != (x / 8 % 2 ? 0 : 255);
  EXPECT_LE(wrong, 2);
}

TEST(ScaleSpaceDetector, LeavesUniformImagesWhite) {
  EXPECT_THAT(ScaleSpaceDetector::Detect(GrayImage(150, 130, 3)).Pixels, Each(255));
  EXPECT_THAT(ScaleSpaceDetector::Detect(GrayImage(150, 130, 0)).Pixels, Each(0));
  EXPECT_TRUE(ScaleSpaceDetector::Detect(GrayImage()).IsEmpty());
}

}  // namespace
}  // namespace tavix
