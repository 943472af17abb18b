#pragma once

#include <array>
#include <string_view>

namespace tavix {

// Code 128: each symbol character is a value, 0 to 102, drawn as three bars and three spaces over 11 modules. What a
// value means depends on the current code set.
enum class CodeSet { A, B, C };  // numbered as in the mode character of Code 16K

// Widths of bars and spaces in modules, bar first, for the values 0 to 105.
inline constexpr std::array<std::string_view, 106> kCode128Widths = {
    "212222", "222122", "222221", "121223", "121322", "131222", "122213", "122312", "132212", "221213", "221312",
    "231212", "112232", "122132", "122231", "113222", "123122", "123221", "223211", "221132", "221231", "213212",
    "223112", "312131", "311222", "321122", "321221", "312212", "322112", "322211", "212123", "212321", "232121",
    "111323", "131123", "131321", "112313", "132113", "132311", "211313", "231113", "231311", "112133", "112331",
    "132131", "113123", "113321", "133121", "313121", "211331", "231131", "213113", "213311", "213131", "311123",
    "311321", "331121", "312113", "312311", "332111", "314111", "221411", "431111", "111224", "111422", "121124",
    "121421", "141122", "141221", "112214", "112412", "122114", "122411", "142112", "142211", "241211", "221114",
    "413111", "241112", "134111", "111242", "121142", "121241", "114212", "124112", "124211", "411212", "421112",
    "421211", "212141", "214121", "412121", "111143", "111341", "131141", "114113", "114311", "411113", "411311",
    "113141", "114131", "311141", "411131", "211412", "211214", "211232",
};
inline constexpr std::string_view kCode128StopWidths = "2331112";

// Values with a role of their own. FNC4 is the value that would switch to the set that is already current.
inline constexpr int kCode128Fnc3 = 96;   // sets A and B
inline constexpr int kCode128Fnc2 = 97;   // sets A and B
inline constexpr int kCode128Shift = 98;  // sets A and B: the next character is read in the other of the two
inline constexpr int kCode128ToSetC = 99;
inline constexpr int kCode128ToSetB = 100;
inline constexpr int kCode128ToSetA = 101;
inline constexpr int kCode128Fnc1 = 102;
inline constexpr int kCode128StartA = 103;
inline constexpr int kCode128StartB = 104;
inline constexpr int kCode128StartC = 105;

// Data characters and their values. Set A has the codes 0 to 95, set B those from 32 to 127; the values are 0 to 95.
constexpr int Code128ValueInSetA(char16_t character) { return character < 32 ? character + 64 : character - 32; }
constexpr int Code128ValueInSetB(char16_t character) { return character - 32; }
constexpr char16_t Code128CharacterInSetA(int value) {
  return static_cast<char16_t>(value < 64 ? value + 32 : value - 64);
}
constexpr char16_t Code128CharacterInSetB(int value) { return static_cast<char16_t>(value + 32); }

}  // namespace tavix
