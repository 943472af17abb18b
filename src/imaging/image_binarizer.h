#pragma once

#include <cstdint>
#include <span>

#include "imaging/gray_image.h"

namespace tavix {

// Black-and-white images, 0 and 255, of the source's size. The methods that look at the window around a pixel take its
// radius r: (2r + 1) x (2r + 1) pixels, clipped to the image; their cost doesn't grow with it.
namespace ImageBinarizer {

// The last dark bin of a histogram of any length; 0 when fewer than two bins hold anything.
int ComputeOtsuThreshold(std::span<const int32_t> histogram);
uint8_t GetOtsuThreshold(const GrayImage& image);

// Black where a pixel is at or below the threshold.
GrayImage Binarize(const GrayImage& image, uint8_t threshold);
GrayImage BinarizeOtsu(const GrayImage& image);

// Black are the pixels in the darker half of a window with contrast, and those of flat windows that are dark as a
// whole. What contrast, half and dark mean, the image itself decides: by the range of gray values in each window, or by
// the distance of each pixel from its window's mean. Every `sample_step`th row is asked.
GrayImage BinarizeLocalRange(const GrayImage& image, int radius, int sample_step = 1);
GrayImage BinarizeLocalMean(const GrayImage& image, int radius);

// Compares each pixel with its window's mean, moved by `factor` times the contrast between the two. 0 stays black and
// 255 white.
GrayImage BinarizeLocalContrast(const GrayImage& image, float factor, int radius);
// Compares each pixel with its window's mean, lowered by up to `factor` of it where the window is flat.
GrayImage BinarizeLocalDeviation(const GrayImage& image, int radius, float factor);
// Black where the whole image's threshold or the local deviation says so, but never above 249.
GrayImage BinarizeCombined(const GrayImage& image);

}  // namespace ImageBinarizer

// A choice of method for callers that binarize strip after strip.
using ImageFilter = GrayImage (*)(const GrayImage& image);
GrayImage OtsuFilter(const GrayImage& image);
GrayImage LocalContrastFilter(const GrayImage& image);

}  // namespace tavix
