#pragma once

#include <cstdint>
#include <span>

#include "imaging/gray_image.h"

namespace tavix::ImageEnhancer {

// Strengthens edges and spreads the gray values over the whole range. How far, every `sample_step`th row tells.
GrayImage Sharpen(const GrayImage& image, int sample_step = 1);

// The picture as if its paper were equally light everywhere, also beside the edge of a shadow. Some paper has to show
// in each window of 2 * radius + 1 pixels a side.
GrayImage EvenLight(const GrayImage& image, int radius);

// The share of all pixels that lie in crowded pairs of neighbouring bins, those with at least a tenth of the pixels.
// NaN for an empty histogram.
float GetPeakMassFraction(std::span<const int32_t> histogram);
// Whether the gray values are spread rather than piled up in a few levels: such an image gains from sharpening.
bool IsSpreadHistogram(const GrayImage& image, int sample_step = 1);

}  // namespace tavix::ImageEnhancer
