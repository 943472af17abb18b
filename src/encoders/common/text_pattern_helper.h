#pragma once

#include <string>
#include <string_view>

namespace tavix {

// Small steps that many encoders share: from a caller's text to the characters of a symbology, and from the element
// widths of the pattern tables to the element characters of SymbologyRenderer::Encode.
namespace TextPatternHelper {

// Vehicle numbers have no I, O and Q.
inline constexpr std::u16string_view kVinCharacterSet = u"0123456789ABCDEFGHJKLMNPRSTUVWXYZ";

// a to z as capitals. All else stays, also the letters of other alphabets.
std::u16string ToCapitals(std::u16string_view text);

// Widths in modules to one element a module: "212" to "11011", or to "00100" when the first element is a space.
std::string WidthsToModules(std::string_view widths, bool bar_first = true);

// Elements of two widths, a bar first: narrow (1) or wide (any other width). "1331" becomes "1*20".
std::string WideNarrowToElements(std::string_view widths);

// The seven modules of an EAN digit in set A or B (left half) or C (right half).
std::string EanDigitModules(int digit, char set);

}  // namespace TextPatternHelper
}  // namespace tavix
