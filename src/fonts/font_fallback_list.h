#pragma once

#include <span>
#include <string_view>

namespace tavix {

// Families in the order in which they are to be tried; most machines have few of them.
using FontFamilies = std::span<const std::u16string_view>;

// Families that look like one that is not installed, or that serve the same readers. Empty for families we do not know.
FontFamilies GetSubstituteFamilies(std::u16string_view family);

// The families made for a character's script; the last one covers the most scripts. Chinese characters and Devanagari
// have a second list for texts that are set in an East Asian font.
FontFamilies GetFallbackFamilies(char32_t code_point, bool is_east_asian_text);

}  // namespace tavix
