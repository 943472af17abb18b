#pragma once

#include <array>
#include <string_view>

namespace tavix {

// The characters of Code 39 and Code 93 in the order of their values.
inline constexpr std::u16string_view kCode39Characters = u"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ-. $/+%";

// Five bars and four spaces of a character, narrow (1) or wide (3), bar first, in the order of kCode39Characters. A
// narrow space stands between two characters.
inline constexpr std::array<std::string_view, 43> kCode39Widths = {
    "111331311", "311311113", "113311113", "313311111", "111331113", "311331111", "113331111", "111311313", "311311311",
    "113311311", "311113113", "113113113", "313113111", "111133113", "311133111", "113133111", "111113313", "311113311",
    "113113311", "111133311", "311111133", "113111133", "313111131", "111131133", "311131131", "113131131", "111111333",
    "311111331", "113111331", "111131331", "331111113", "133111113", "333111111", "131131113", "331131111", "133131111",
    "131111313", "331111311", "133111311", "131313111", "131311131", "131113131", "111313131",
};
// The start and stop character, written as *.
inline constexpr std::string_view kCode39StartStopWidths = "131131311";

}  // namespace tavix
