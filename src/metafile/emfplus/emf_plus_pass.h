#pragma once

#include <memory>

#include "metafile/common/display_list_builder.h"
#include "metafile/common/metafile_document.h"
#include "metafile/common/playback_context.h"
#include "metafile/emfplus/emf_plus_graphics_state.h"
#include "metafile/emfplus/emf_plus_objects.h"
#include "metafile/emfplus/emf_plus_record.h"

namespace tavix {

// Everything of one pass over the EMF+ records of a metafile that outlives a single record.
class EmfPlusPass {
 public:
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

  // What a record fills with: a color of its own or a brush object. Null when there is no such object.
  std::shared_ptr<const DrawingBrush> ReadBrush(const EmfPlusRecord& record);

 private:
  std::shared_ptr<const SolidBrush> color_brush_;  // of the last color: records often have the same
};

}  // namespace tavix
