#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <string>
#include <vector>

namespace tavix {

enum class FontNameId : FT_UShort { Family = 1, Subfamily = 2, FullName = 4 };

// A name of the face in all its languages, the English one first. They come from one platform: Windows, or else
// Macintosh, or else Unicode. Empty when the font does not say.
std::vector<std::u16string> ReadFontNames(FT_Face face, FontNameId id);

}  // namespace tavix
