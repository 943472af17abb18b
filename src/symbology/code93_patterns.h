#pragma once

#include <array>
#include <string_view>

namespace tavix {

// Widths in modules of the three bars and three spaces of a character, bar first. The values 0 to 42 stand for
// kCode39Characters, 43 to 46 for the shift characters.
inline constexpr std::array<std::string_view, 47> kCode93Widths = {
    "131112", "111213", "111312", "111411", "121113", "121212", "121311", "111114", "131211", "141111",
    "211113", "211212", "211311", "221112", "221211", "231111", "112113", "112212", "112311", "122112",
    "132111", "111123", "111222", "111321", "121122", "131121", "212112", "212211", "211122", "211221",
    "221121", "222111", "112122", "112221", "122121", "123111", "121131", "311112", "311211", "321111",
    "112131", "113121", "211131", "121221", "312111", "311121", "122211",
};
// The start and stop character. One more bar of one module closes the symbol.
inline constexpr std::string_view kCode93StartStopWidths = "111141";

// The shift characters of full ASCII, for the value 43 and the three behind it: as in Code 39, where they are ordinary
// characters of the same look. Texts for people put them in brackets: ($).
inline constexpr int kCode93FirstShift = 43;
inline constexpr std::u16string_view kCode93Shifts = u"$%/+";

}  // namespace tavix
