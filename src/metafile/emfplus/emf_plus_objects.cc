#include "metafile/emfplus/emf_plus_objects.h"

#include "fonts/font_collection.h"

namespace tavix {

std::shared_ptr<const ScaledFont> EmfPlusFont::GetScaledFont(const EmfPlusUnits& units, float page_scale) const {
  const float size =
      unit_ == EmfPlusUnit::Pixel ? size_ : static_cast<float>(units.ToPixels(size_, unit_)) / page_scale;
  if (!scaled_font_ || scaled_font_->Size() != size) {
    const int32_t style = style_ & ~FontStyle::Underline;
    scaled_font_ =
        std::make_shared<ScaledFont>(size, style, FontCollection::GetInstance().GetFontOrFallback(family_, style));
  }
  return scaled_font_;
}

}  // namespace tavix
