#pragma once

#include "encoders/common/setting_types.h"

namespace tavix {

// Sizes of a unit in pixels, millimeters and inches. `dpi` is the resolution along the measured side.
struct UnitConverter {
  static float ToPixels(GraphicsUnit unit, float dpi, float value);
  static float ToMillimeters(GraphicsUnit unit, float dpi, float value);
  static float ToInches(GraphicsUnit unit, float dpi, float value);
};

}  // namespace tavix
