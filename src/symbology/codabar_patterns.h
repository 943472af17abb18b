#pragma once

#include <array>
#include <string_view>

namespace tavix {

// The characters of Codabar; the four letters start and stop a symbol.
inline constexpr std::u16string_view kCodabarCharacters = u"0123456789-$:/.+ABCD";

// Four bars and three spaces, narrow (1) or wide (3), bar first, in the order of kCodabarCharacters. A narrow space
// stands between two characters.
inline constexpr std::array<std::string_view, 20> kCodabarWidths = {
    "1111133", "1111331", "1113113", "3311111", "1131131", "3111131", "1311113", "1311311", "1331111", "3113111",
    "1113311", "1133111", "3111313", "3131113", "3131311", "1131313", "1133131", "1313113", "1113133", "1113331",
};

}  // namespace tavix
