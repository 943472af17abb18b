#pragma once

#include <string_view>
#include <vector>

#include "graphics/text_font.h"

namespace tavix {

// Whether the letters of a line join, trade places or carry marks, as those of Hebrew, Arabic, Thai and Hindi do. All
// other lines are drawn letter by letter from left to right.
bool NeedsShaping(std::u16string_view line);

// The glyphs of one line in the order in which they stand, from left to right.
std::vector<TextGlyph> ShapeLine(std::u16string_view line, const TextFont& font);

// Where the line may be cut: behind each letter with its marks.
std::vector<size_t> FindClusterEnds(std::u16string_view line);

}  // namespace tavix
