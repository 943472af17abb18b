#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "values/known_colors.h"

namespace tavix {

// The numbers of the known colours; 0 is none.
enum class KnownColor : int16_t {
  None,
#define TAVIX_NAME(name, value) name,
  TAVIX_FIRST_SYSTEM_COLORS(TAVIX_NAME) TAVIX_WEB_COLORS(TAVIX_NAME) TAVIX_LAST_SYSTEM_COLORS(TAVIX_NAME)
      TAVIX_LAST_WEB_COLORS(TAVIX_NAME)
#undef TAVIX_NAME
};

// A colour as callers hold it: a known colour, an ARGB value, a name without a colour, or empty. Two colours are equal
// only when they were made the same way.
class Color {
 public:
  Color() = default;  // empty: ARGB 0
  Color(KnownColor known);
  static Color FromArgb(uint32_t argb);
  // Each component from 0 to 255, else ArgumentException, which names the first one outside.
  static Color FromArgb(int32_t alpha, int32_t red, int32_t green, int32_t blue);
  static Color FromArgb(int32_t alpha, const Color& base);
  // The known colour of that name, whatever its case; else a colour that has the name alone.
  static Color FromName(const std::u16string& name);

  // 0xAARRGGBB, not premultiplied.
  uint32_t ToArgb() const;
  uint8_t Component(int shift) const { return static_cast<uint8_t>(ToArgb() >> shift); }

  bool IsKnownColor() const { return known_ != KnownColor::None; }
  bool IsNamedColor() const { return IsKnownColor() || name_; }
  bool IsSystemColor() const;
  bool IsEmpty() const { return !argb_ && !IsNamedColor(); }

  std::u16string Name() const;
  std::u16string ToString() const;

  float Brightness() const;  // 0 to 1
  float Saturation() const;  // 0 to 1
  float Hue() const;         // degrees, from 0 up to but not including 360

  size_t Hash() const;
  friend bool operator==(const Color&, const Color&) = default;

 private:
  // At most one of the three is set.
  std::optional<std::u16string> name_;
  std::optional<uint32_t> argb_;
  KnownColor known_ = KnownColor::None;
};

}  // namespace tavix
