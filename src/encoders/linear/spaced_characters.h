#pragma once

#include <span>
#include <string>
#include <string_view>

namespace tavix {

// The elements of symbologies whose characters begin and end with a bar, with a narrow space behind each.

std::string ToSpacedCharacter(std::string_view widths);

// `widths` belong to `characters` in their order; `text` holds no others.
std::string ToSpacedCharacters(std::u16string_view text, std::u16string_view characters,
                               std::span<const std::string_view> widths);

}  // namespace tavix
