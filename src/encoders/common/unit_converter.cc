#include "encoders/common/unit_converter.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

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

bool UnitConverter::IsPixels(GraphicsUnit unit) {
  return unit < GraphicsUnit::Display || unit == GraphicsUnit::Pixel || unit > GraphicsUnit::Millimeter;
}

std::string UnitConverter::FromPixels(GraphicsUnit unit, float dpi, double pixels) {
  // What is a whole number but for the rounding of floats stays one.
  const double hundredths = std::max(0.0, std::ceil(100 * pixels / ToPixels(unit, dpi, 1) - 0.001));
  char text[32];
  std::snprintf(text, sizeof text, "%.10g", hundredths / 100);
  return text;
}

const char* UnitConverter::GetName(GraphicsUnit unit) {
  switch (unit) {
    case GraphicsUnit::Display:
      return "x 1/75 inch";
    case GraphicsUnit::Point:
      return "points";
    case GraphicsUnit::Inch:
      return "inches";
    case GraphicsUnit::Document:
      return "x 1/300 inch";
    case GraphicsUnit::Millimeter:
      return "mm";
    default:
      return "pixels";
  }
}

}  // namespace tavix
