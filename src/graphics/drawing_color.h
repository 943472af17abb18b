#pragma once

#include <cstdint>

namespace tavix {

// A color of the drawing layer: straight 0xAARRGGBB.
struct DrawingColor {
  uint32_t Argb = 0;

  uint8_t A() const { return static_cast<uint8_t>(Argb >> 24); }
  uint8_t R() const { return static_cast<uint8_t>(Argb >> 16); }
  uint8_t G() const { return static_cast<uint8_t>(Argb >> 8); }
  uint8_t B() const { return static_cast<uint8_t>(Argb); }

  static const DrawingColor Empty;
  static const DrawingColor Black;
  static const DrawingColor Gray;
  static const DrawingColor White;
  static const DrawingColor Transparent;

  friend bool operator==(const DrawingColor&, const DrawingColor&) = default;
};

inline constexpr DrawingColor DrawingColor::Empty{0};
inline constexpr DrawingColor DrawingColor::Black{0xFF000000};
inline constexpr DrawingColor DrawingColor::Gray{0xFF808080};
inline constexpr DrawingColor DrawingColor::White{0xFFFFFFFF};
inline constexpr DrawingColor DrawingColor::Transparent{0x00FFFFFF};

}  // namespace tavix
