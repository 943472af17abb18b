#pragma once

#include <string>
#include <string_view>

#include "symbology/databar_widths.h"

namespace tavix {

// The characters of GS1 Databar and what checks them. Widths are texts of digits, as in databar_widths.h.

// Omnidirectional and Truncated: 16 modules at the ends of the symbol, 15 in its middle. Each half of the symbol has
// one of both, and the number is (outside * 1597 + inside) on the left * 4537077 + the same on the right.
extern const DatabarCharacterKind kDatabarOutside;
extern const DatabarCharacterKind kDatabarInside;
inline constexpr int kDatabarInsideValues = 1597;
inline constexpr int kDatabarHalfValues = 2841 * kDatabarInsideValues;
// 26 modules. The number is left * 2013571 + right.
extern const DatabarCharacterKind kDatabarLimited;
inline constexpr int kDatabarLimitedValues = 2013571;
// 17 modules. A data character holds 12 bits; the check character also has the values above.
extern const DatabarCharacterKind kDatabarExpanded;
inline constexpr size_t kDatabarExpandedCharacterBits = 12;

// Omnidirectional and Truncated check themselves by the choice of their two finders. The right one stands mirrored.
inline constexpr std::string_view kDatabarFinders[] = {
    "38211", "35511", "33711", "31911", "27411", "25611", "23811", "15711", "13911",
};
struct DatabarFinderPair {
  std::string_view Left;
  std::string_view Right;
};

// The finders that belong to the widths of the characters: left outside, left inside, right outside, right inside.
DatabarFinderPair DatabarFinders(std::string_view widths);

// The widths of the check character that belongs to those of the two data characters.
std::string_view DatabarLimitedCheckWidths(std::string_view widths);

// Expanded: the finders of a row of so many symbol characters, the check character included. Each is a letter, A to F;
// a small one stands mirrored. Empty when no row has so many characters.
std::string_view DatabarExpandedFinders(size_t character_count);
std::string DatabarExpandedFinderWidths(char finder);

// The value of the check character that belongs to the widths of the data characters, of which there are 3 to 21.
int DatabarExpandedCheckValue(std::string_view widths);
// How many characters a row has, itself included, that has this check character.
size_t DatabarExpandedCharacterCount(int check_value);

// Expanded: punctuation in the order of its codes, which have 6 bits from 58 on in alphanumeric mode and 8 bits from
// 232 on in ISO 646 mode.
inline constexpr std::u16string_view kDatabarAlphanumericPunctuation = u"*,-./";
inline constexpr std::u16string_view kDatabarIso646Punctuation = u"!\"%&'()*+,-./:;<=>?_ ";

}  // namespace tavix
