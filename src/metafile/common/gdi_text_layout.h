#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/point.h"
#include "canvas/drawing_matrix.h"
#include "graphics/drawing_path.h"
#include "metafile/common/gdi_state.h"

namespace tavix {

// A line of text as a record draws it.
struct TextRun {
  PointF Reference;
  std::u16string Text;
  // How far each character moves the pen, in logical units; absent: as far as its font says.
  std::optional<std::vector<PointF>> Advances;
  // In the compatible mode letters stay upright and keep their proportions, which the two scales tell, whatever the
  // coordinates do. In the other one they go through the transform like any shape.
  bool IsCompatible = true;
  float XScale = 1;
  float YScale = 1;
  std::optional<DrawingPath> Clip;  // in logical coordinates
};

// Where the letters of a run lie. The baseline begins at (0, 0) and runs to the right.
class GdiTextLayout {
 public:
  // Moves the current position of the state behind the text when its alignment says so.
  // Throws ArgumentOutOfRangeException when there are fewer advances than characters.
  GdiTextLayout(GdiState& state, TextRun run);

  struct Glyph {
    std::u16string Character;
    DrawingMatrix Transform;  // onto the baseline
  };
  const std::vector<Glyph>& Glyphs() const { return glyphs_; }

  // What an opaque background covers.
  const RectangleF& Box() const { return box_; }
  // From the baseline's coordinates to the picture's.
  const DrawingMatrix& ToPicture() const { return to_picture_; }

 private:
  std::vector<Glyph> glyphs_;
  RectangleF box_;
  DrawingMatrix to_picture_;
};

}  // namespace tavix
