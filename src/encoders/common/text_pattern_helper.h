#pragma once

#include <string>
#include <string_view>

namespace tavix {

// Small steps that many encoders share: from a caller's text to the characters of a symbology, and from the element
// widths of the pattern tables to the element characters of SymbologyRenderer::Encode.
namespace TextPatternHelper {

inline constexpr std::u16string_view kNumericCharacterSet = u"0123456789";
// Vehicle numbers have no I, O and Q.
inline constexpr std::u16string_view kVinCharacterSet = u"0123456789ABCDEFGHJKLMNPRSTUVWXYZ";

// The characters of `text` that occur in `allowed`, in their order.
std::u16string FilterCharacters(std::u16string_view text, std::u16string_view allowed);

// The same, cut or filled up with "0" to exactly `width` characters.
std::u16string FilterCharactersOrEmpty(std::u16string_view text, std::u16string_view allowed, size_t width,
                                       bool pad_left);

// Widths in modules to one element a module: "212" to "11011", or to "00100" when the first element is a space.
std::string WidthsToModules(std::string_view widths, bool bar_first = true);

// Elements of two widths, a bar first: narrow (1) or wide (any other width). "1331" becomes "1*20".
std::string WideNarrowToElements(std::string_view widths);

// The seven modules of an EAN digit in set A or B (left half) or C (right half).
std::string EanDigitModules(int digit, char set);

}  // namespace TextPatternHelper
}  // namespace tavix
