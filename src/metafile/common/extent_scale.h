#pragma once

#include <cstdint>

#include "base/exception.h"
#include "base/size.h"

namespace tavix {

// By which fractions a record enlarges the extent of a window or viewport.
struct ExtentScale {
  int32_t XNumerator = 1;
  int32_t XDenominator = 1;
  int32_t YNumerator = 1;
  int32_t YDenominator = 1;

  // Throws InvalidOperationException when a denominator is 0.
  SizeF Apply(const SizeF& extent) const {
    if (XDenominator == 0 || YDenominator == 0) {
      throw InvalidOperationException("A metafile scales its window by a fraction with the denominator 0.");
    }
    return {static_cast<float>(XNumerator) * extent.Width / static_cast<float>(XDenominator),
            static_cast<float>(YNumerator) * extent.Height / static_cast<float>(YDenominator)};
  }
};

}  // namespace tavix
