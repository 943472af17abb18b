#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "canvas/bitmap.h"
#include "graphics/drawing_pen.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/gdi_object.h"
#include "metafile/common/playback_context.h"
#include "metafile/common/wmf_record_reader.h"

namespace tavix {

class GdiState;

// What strokes lines and outlines.
class GdiPen : public GdiObject {
 public:
  // Solid and one unit wide. The empty color draws nothing.
  explicit GdiPen(DrawingColor color = DrawingColor::Black);

  // Each reads the record that creates the pen, from behind its number on.
  static GdiPen ReadEmf(EmfRecordReader& reader);
  static GdiPen ReadEmfExt(EmfRecordReader& reader, PlaybackContext& context);
  static GdiPen ReadWmf(WmfRecordReader& reader);

  // Null for a pen that draws nothing. The state's background shows between the lines of hatches.
  // Throws InvalidOperationException for unknown caps and joins.
  std::shared_ptr<const DrawingPen> CreatePen(const GdiState& state) const;

 private:
  GdiPen(uint32_t style, int32_t width, DrawingColor color);

  std::shared_ptr<const DrawingBrush> CreateBrush(DrawingColor background) const;

  DrawingColor color_;
  uint32_t style_ = 0;  // dashes, caps and joins, as records pack them
  float width_ = 1;
  std::vector<int32_t> dashes_;  // of a style of its own, in units
  bool is_hatched_ = false;
  int32_t hatch_ = 0;
  std::shared_ptr<const canvas::Bitmap> pattern_;
};

}  // namespace tavix
