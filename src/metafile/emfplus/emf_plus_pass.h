#pragma once

#include <memory>
#include <utility>

#include "metafile/common/display_list_builder.h"
#include "metafile/common/metafile_document.h"
#include "metafile/common/playback_context.h"
#include "metafile/emfplus/emf_plus_graphics_state.h"
#include "metafile/emfplus/emf_plus_objects.h"
#include "metafile/emfplus/emf_plus_record.h"

namespace tavix {

// What EMF+ records fill an area with: a color of their own, or a brush object.
class EmfPlusBrushOperand {
 public:
  explicit EmfPlusBrushOperand(const EmfPlusRecord& record)
      : is_color_(record.Has(kIsColor)), value_(record.Reader.Read<uint32_t>()) {}

  // Null when there is no such brush.
  std::shared_ptr<const DrawingBrush> GetBrush(const EmfPlusObjectTable& objects) const {
    if (is_color_) return std::make_shared<SolidBrush>(DrawingColor{value_});
    const auto* brush = objects.Find<std::shared_ptr<const DrawingBrush>>(value_);
    return brush ? *brush : nullptr;
  }

 private:
  static constexpr uint16_t kIsColor = 0x8000;

  bool is_color_;
  uint32_t value_;
};

// Everything of one pass over the EMF+ records of a metafile that outlives a single record.
struct EmfPlusPass {
  // The context must outlive the pass.
  EmfPlusPass(const MetafileDocument& document, PlaybackContext& context)
      : Context(context), Area(document.GetArea()), State(Area, context), Picture(State.Clip, State.Transform) {}
  EmfPlusPass(const EmfPlusPass&) = delete;
  EmfPlusPass& operator=(const EmfPlusPass&) = delete;

  PlaybackContext& Context;
  RectangleF Area;
  EmfPlusUnits Units;
  EmfPlusObjectTable Objects;
  EmfPlusGraphicsState State;
  DisplayListBuilder Picture;
};

}  // namespace tavix
