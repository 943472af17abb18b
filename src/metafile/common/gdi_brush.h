#pragma once

#include <cstdint>
#include <memory>

#include "canvas/bitmap.h"
#include "graphics/drawing_brush.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/gdi_object.h"
#include "metafile/common/playback_context.h"
#include "metafile/common/wmf_record_reader.h"

namespace tavix {

class GdiState;

// What fills shapes: one color, a hatch or a bitmap.
class GdiBrush : public GdiObject {
 public:
  // The empty color fills nothing.
  explicit GdiBrush(DrawingColor color);

  // Each reads the record that creates the brush, from behind its number on.
  static GdiBrush ReadEmf(EmfRecordReader& reader);
  static GdiBrush ReadEmfMono(EmfRecordReader& reader, PlaybackContext& context);
  static GdiBrush ReadEmfPattern(EmfRecordReader& reader, PlaybackContext& context);
  static GdiBrush ReadWmf(WmfRecordReader& reader);
  static GdiBrush ReadWmfPattern(WmfRecordReader& reader, PlaybackContext& context);
  static GdiBrush ReadWmfDibPattern(WmfRecordReader& reader, PlaybackContext& context);

  // Null when nothing is filled. Hatches and patterns take colors of the state and keep the size of the picture's
  // pixels under every transform.
  std::shared_ptr<const DrawingBrush> CreateBrush(const GdiState& state) const;

  // Whether the colors and the transform of the state make a difference.
  bool DependsOnState() const { return kind_ != Kind::Solid; }

 private:
  enum class Kind {
    Solid,
    Hatch,
    Pattern,
    MonoPattern  // black stands for the color of texts, white for the background
  };

  GdiBrush(Kind kind, std::shared_ptr<const canvas::Bitmap> pattern) : kind_(kind), pattern_(std::move(pattern)) {}
  static GdiBrush FromStyle(uint32_t style, DrawingColor color, int32_t hatch);

  Kind kind_ = Kind::Solid;
  std::shared_ptr<const SolidBrush> solid_;
  DrawingColor color_;
  int32_t hatch_ = 0;
  std::shared_ptr<const canvas::Bitmap> pattern_;
};

}  // namespace tavix
