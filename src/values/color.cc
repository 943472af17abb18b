#include "values/color.h"

#include <algorithm>
#include <cstdio>
#include <functional>
#include <iterator>
#include <map>
#include <string_view>

#include "base/exception.h"
#include "base/text_match.h"
#include "base/utf.h"

namespace tavix {
namespace {

// The user interface's colours by their number, those of a light desktop; number 25 is not in use.
constexpr uint32_t kSystemColors[] = {
    0xFFC8C8C8, 0xFF000000, 0xFF99B4D1, 0xFFBFCDDB, 0xFFF0F0F0, 0xFFFFFFFF, 0xFF646464, 0xFF000000,
    0xFF000000, 0xFF000000, 0xFFB4B4B4, 0xFFF4F7FC, 0xFFABABAB, 0xFF0078D7, 0xFFFFFFFF, 0xFFF0F0F0,
    0xFFA0A0A0, 0xFF6D6D6D, 0xFF000000, 0xFF000000, 0xFFFFFFFF, 0xFF696969, 0xFFE3E3E3, 0xFF000000,
    0xFFFFFFE1, 0xFF000000, 0xFF0066CC, 0xFFB9D1EA, 0xFFD7E4F2, 0xFF0078D7, 0xFFF0F0F0};

struct KnownColorEntry {
  const char16_t* name;
  uint32_t argb;
  bool is_system;
};

constexpr KnownColorEntry kKnownColors[] = {{u"0", 0, false},
#define TAVIX_SYSTEM(name, number) {u"" #name, kSystemColors[number], true},
#define TAVIX_WEB(name, argb) {u"" #name, argb, false},
                                            TAVIX_FIRST_SYSTEM_COLORS(TAVIX_SYSTEM) TAVIX_WEB_COLORS(TAVIX_WEB)
                                                TAVIX_LAST_SYSTEM_COLORS(TAVIX_SYSTEM) TAVIX_LAST_WEB_COLORS(TAVIX_WEB)
#undef TAVIX_SYSTEM
#undef TAVIX_WEB
};

const KnownColorEntry& Entry(KnownColor color) { return kKnownColors[static_cast<int>(color)]; }

}  // namespace

Color::Color(KnownColor known) : known_(known) {}

Color Color::FromArgb(uint32_t argb) {
  Color color;
  color.argb_ = argb;
  return color;
}

Color Color::FromArgb(int32_t alpha, int32_t red, int32_t green, int32_t blue) {
  struct Component {
    const char* name;
    int32_t value;
  };
  uint32_t argb = 0;
  for (const Component& c : {Component{"alpha", alpha}, {"red", red}, {"green", green}, {"blue", blue}}) {
    if (c.value < 0 || c.value > 255) {
      throw ArgumentException("InvalidEx2BoundArgument, " + std::string(c.name) + ", " + std::to_string(c.value) +
                              ", 0, 255");
    }
    argb = argb << 8 | static_cast<uint32_t>(c.value);
  }
  return FromArgb(argb);
}

Color Color::FromArgb(int32_t alpha, const Color& base) {
  return FromArgb(alpha, base.Component(16), base.Component(8), base.Component(0));
}

Color Color::FromName(const std::u16string& name) {
  static const std::map<std::u16string_view, KnownColor, IgnoreCaseLess> known_colors = [] {
    std::map<std::u16string_view, KnownColor, IgnoreCaseLess> map;
    for (size_t i = 1; i < std::size(kKnownColors); ++i) {
      map.emplace(kKnownColors[i].name, static_cast<KnownColor>(i));
    }
    return map;
  }();
  auto known = known_colors.find(name);
  if (known != known_colors.end()) return known->second;
  Color color;
  color.name_ = name;
  return color;
}

uint32_t Color::ToArgb() const { return argb_ ? *argb_ : Entry(known_).argb; }

bool Color::IsSystemColor() const { return Entry(known_).is_system; }

std::u16string Color::Name() const {
  if (name_) return *name_;
  if (IsKnownColor()) return Entry(known_).name;
  char digits[9];
  std::snprintf(digits, sizeof digits, "%x", argb_.value_or(0));
  return Latin1ToUtf16(digits);
}

std::u16string Color::ToString() const {
  if (IsNamedColor()) return u"Color [" + Name() + u"]";
  if (IsEmpty()) return u"Color [Empty]";
  return Latin1ToUtf16("Color [A=" + std::to_string(Component(24)) + ", R=" + std::to_string(Component(16)) +
                       ", G=" + std::to_string(Component(8)) + ", B=" + std::to_string(Component(0)) + "]");
}

float Color::Brightness() const {
  auto [min, max] = std::minmax({Component(16), Component(8), Component(0)});
  return static_cast<float>(max + min) / 510.0f;
}

float Color::Saturation() const {
  auto [min, max] = std::minmax({Component(16), Component(8), Component(0)});
  if (min == max) return 0;
  int sum = max + min;
  return static_cast<float>(max - min) / static_cast<float>(sum > 255 ? 510 - sum : sum);
}

float Color::Hue() const {
  int red = Component(16), green = Component(8), blue = Component(0);
  auto [min, max] = std::minmax({red, green, blue});
  if (min == max) return 0;
  float delta = static_cast<float>(max - min);
  float sextant = red == max     ? static_cast<float>(green - blue) / delta
                  : green == max ? static_cast<float>(blue - red) / delta + 2
                                 : static_cast<float>(red - green) / delta + 4;
  float hue = sextant * 60;
  return hue < 0 ? hue + 360 : hue;
}

size_t Color::Hash() const {
  if (name_) return std::hash<std::u16string>()(*name_);
  return std::hash<uint64_t>()(uint64_t{argb_.value_or(0)} << 16 | static_cast<uint64_t>(known_) << 1 |
                               uint64_t{argb_.has_value()});
}

}  // namespace tavix
