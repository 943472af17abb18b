#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <variant>

#include "base/exception.h"
#include "canvas/bitmap.h"
#include "fonts/scaled_font.h"
#include "graphics/drawing_brush.h"
#include "graphics/drawing_pen.h"
#include "metafile/common/playback_context.h"
#include "metafile/common/polygon_region.h"
#include "metafile/emfplus/emf_plus_string_format.h"
#include "metafile/emfplus/emf_plus_units.h"

namespace tavix {

struct EmfPlusPen {
  std::shared_ptr<const DrawingPen> Pen;  // null: draws nothing
  bool IsComplete = true;                 // false: the file asks for more than we can draw
};

// Either pixels or a metafile; a metafile that can't be played has neither.
struct EmfPlusImage {
  std::shared_ptr<const canvas::Bitmap> Bitmap;
  EmbeddedPicture Picture;
};

class EmfPlusFont {
 public:
  // `style` holds FontStyle flags.
  EmfPlusFont(std::u16string family, float size, EmfPlusUnit unit, int32_t style)
      : family_(std::move(family)), size_(size), unit_(unit), style_(style) {}

  bool IsUnderlined() const { return (style_ & FontStyle::Underline) != 0; }

  // At the size that it has in the records' coordinates, and without underlines. Sizes in pixels stay as they are,
  // others are independent of the page scale.
  std::shared_ptr<const ScaledFont> GetScaledFont(const EmfPlusUnits& units, float page_scale) const;

 private:
  std::u16string family_;
  float size_;
  EmfPlusUnit unit_;
  int32_t style_;
  mutable std::shared_ptr<const ScaledFont> scaled_font_;  // the last one
};

// What object records define and others draw with.
using EmfPlusObject = std::variant<std::monostate, std::shared_ptr<const DrawingBrush>, EmfPlusPen, DrawingPath,
                                   PolygonRegion, EmfPlusImage, EmfPlusFont, EmfPlusStringFormat>;

class EmfPlusObjectTable {
 public:
  static constexpr uint32_t kSize = 256;

  void Set(uint8_t id, EmfPlusObject object) { objects_[id] = std::move(object); }

  // Null when there is nothing under the number. Throws InvalidCastException for an object of another kind.
  template <class Kind>
  const Kind* Find(uint32_t id) const {
    if (id >= kSize || std::holds_alternative<std::monostate>(objects_[id])) return nullptr;
    const Kind* object = std::get_if<Kind>(&objects_[id]);
    if (!object) throw InvalidCastException("Object " + std::to_string(id) + " of the metafile is of another kind.");
    return object;
  }

 private:
  std::array<EmfPlusObject, kSize> objects_;
};

}  // namespace tavix
