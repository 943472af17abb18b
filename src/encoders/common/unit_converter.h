#pragma once

#include <string>

#include "encoders/common/setting_types.h"

namespace tavix {

// Sizes of a unit in pixels, millimeters and inches. `dpi` is the resolution along the measured side.
struct UnitConverter {
  static float ToPixels(GraphicsUnit unit, float dpi, float value);
  static float ToMillimeters(GraphicsUnit unit, float dpi, float value);
  static float ToInches(GraphicsUnit unit, float dpi, float value);

  // Whether sizes count as pixels, also because the unit has no name.
  static bool IsPixels(GraphicsUnit unit);

  // A size for messages, rounded up to two decimals, without its unit; and the name of the unit.
  static std::string FromPixels(GraphicsUnit unit, float dpi, double pixels);
  static const char* GetName(GraphicsUnit unit);
};

}  // namespace tavix
