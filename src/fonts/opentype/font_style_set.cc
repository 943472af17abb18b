#include "fonts/opentype/font_style_set.h"

#include <algorithm>

namespace tavix {

std::shared_ptr<const FontFace> FontStyleSet::FindFace(int32_t style) const {
  int32_t letters = style & (FontStyle::Bold | FontStyle::Italic);
  for (int32_t wanted : {style, letters, letters & ~FontStyle::Italic, letters & ~FontStyle::Bold, 0}) {
    auto face = std::find_if(faces_.begin(), faces_.end(), [&](const auto& face) { return face->Style == wanted; });
    if (face != faces_.end()) return *face;
  }
  return faces_.empty() ? nullptr : faces_.front();
}

}  // namespace tavix
