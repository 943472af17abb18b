#pragma once

#include <array>
#include <string_view>

namespace tavix {

// Australia Post counts its bars: 0 full, 1 ascender, 2 descender, 3 tracker.

// The two bars of a digit.
inline constexpr std::array<std::string_view, 10> kAustraliaPostDigits = {
    "00", "01", "02", "10", "11", "12", "20", "21", "22", "30",
};

// The character whose three bars a, b, c stand for 16a + 4b + c.
inline constexpr std::u16string_view kAustraliaPostCharacters =
    u"ABC DEF#GHIabcdeJKLfMNOgPQRhijklSTUmVWXnYZ0opqrs123t456u789vwxyz";

inline constexpr std::string_view kAustraliaPostStartStop = "13";
inline constexpr std::string_view kAustraliaPostFiller = "3";

}  // namespace tavix
