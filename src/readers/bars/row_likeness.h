#pragma once

#include <span>

namespace tavix {

// Pearson's correlation of two rows of equal length: 1 for those that differ in brightness and contrast only, 0 for
// those that have nothing in common or are evenly gray.
float Correlate(std::span<const float> a, std::span<const float> b);

}  // namespace tavix
