#pragma once

#include <array>
#include <string_view>

namespace tavix {

// EAN and UPC: a digit is two bars and two spaces over seven modules, in one of three sets.
//   A  left half, space first, an odd number of dark modules
//   B  left half, space first, the widths of set A backwards
//   C  right half, bar first, the widths of set A
inline constexpr std::array<std::string_view, 10> kEanWidths = {
    "3211", "2221", "2122", "1411", "1132", "1231", "1114", "1312", "1213", "3112",
};

// The widths of set B.
inline constexpr std::array<std::array<char, 4>, 10> kEanReversedWidthText = [] {
  std::array<std::array<char, 4>, 10> reversed{};
  for (size_t digit = 0; digit < 10; ++digit) {
    for (size_t i = 0; i < 4; ++i) reversed[digit][i] = kEanWidths[digit][3 - i];
  }
  return reversed;
}();
inline constexpr std::array<std::string_view, 10> kEanReversedWidths = [] {
  std::array<std::string_view, 10> widths;
  for (size_t digit = 0; digit < 10; ++digit) widths[digit] = {kEanReversedWidthText[digit].data(), 4};
  return widths;
}();

// Guards, each element one module wide. The first begins with a bar, the other two with a space.
inline constexpr std::string_view kEanGuardWidths = "111";
inline constexpr std::string_view kEanCentreGuardWidths = "11111";
inline constexpr std::string_view kUpcEEndGuardWidths = "111111";

// The sets of the digits say something more. EAN-13: the sets of the left half are the leading digit.
inline constexpr std::array<std::string_view, 10> kEan13Parity = {
    "AAAAAA", "AABABB", "AABBAB", "AABBBA", "ABAABB", "ABBAAB", "ABBBAA", "ABABAB", "ABABBA", "ABBABA",
};
// UPC-E: the check digit, for number system 0. System 1 has A and B exchanged.
inline constexpr std::array<std::string_view, 10> kUpcEParity = {
    "BBBAAA", "BBABAA", "BBAABA", "BBAAAB", "BABBAA", "BAABBA", "BAAABB", "BABABA", "BABAAB", "BAABAB",
};
// Add-ons: of two digits their number modulo 4, of five digits a check value.
inline constexpr std::array<std::string_view, 4> kSupplement2Parity = {"AA", "AB", "BA", "BB"};
inline constexpr std::array<std::string_view, 10> kSupplement5Parity = {
    "BBAAA", "BABAA", "BAABA", "BAAAB", "ABBAA", "AABBA", "AAABB", "ABABA", "ABAAB", "AABAB",
};
// The sets that go with two or five digits: an add-on has no other check.
constexpr std::string_view SupplementParity(std::u16string_view digits) {
  auto digit = [&](size_t i) { return digits[i] - u'0'; };
  return digits.size() == 2
             ? kSupplement2Parity[(10 * digit(0) + digit(1)) % 4]
             : kSupplement5Parity[(3 * (digit(0) + digit(2) + digit(4)) + 9 * (digit(1) + digit(3))) % 10];
}
// An add-on starts with a bar, and has a space and a bar between its digits.
inline constexpr std::string_view kSupplementStartWidths = "112";
inline constexpr std::string_view kSupplementDelineatorWidths = "11";

}  // namespace tavix
