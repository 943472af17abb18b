#include "encoders/common/unit_converter.h"

namespace tavix {

float UnitConverter::ToPixels(GraphicsUnit unit, float dpi, float value) {
  switch (unit) {
    case GraphicsUnit::Display:
      return value * dpi / 75;
    case GraphicsUnit::Point:
      return value * dpi / 72;
    case GraphicsUnit::Inch:
      return value * dpi;
    case GraphicsUnit::Document:
      return value * dpi / 300;
    case GraphicsUnit::Millimeter:
      return value * dpi / 25.4f;
    default:
      return value;
  }
}

// The rounded factors decide where the postal symbologies, which ask in millimeters, draw the line between a size they
// take and one they replace.
float UnitConverter::ToMillimeters(GraphicsUnit unit, float dpi, float value) {
  switch (unit) {
    case GraphicsUnit::Display:
      return value * 0.339f;
    case GraphicsUnit::Pixel:
      return value * 25.4f / dpi;
    case GraphicsUnit::Point:
      return value * 0.353f;
    case GraphicsUnit::Inch:
      return value * 25.4f;
    case GraphicsUnit::Document:
      return value * 0.085f;
    case GraphicsUnit::Millimeter:
      return value;
    default:
      return 0;
  }
}

float UnitConverter::ToInches(GraphicsUnit unit, float dpi, float value) {
  switch (unit) {
    case GraphicsUnit::Display:
      return value / 75;
    case GraphicsUnit::Pixel:
      return value / dpi;
    case GraphicsUnit::Point:
      return value / 72;
    case GraphicsUnit::Inch:
      return value;
    case GraphicsUnit::Document:
      return value / 300;
    case GraphicsUnit::Millimeter:
      return value / 25.4f;
    default:
      return 0;
  }
}

}  // namespace tavix
