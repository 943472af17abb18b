#pragma once

#include <cstdint>
#include <memory>

#include "fonts/opentype/font_face.h"

namespace tavix {

// The line metrics of a face at a size, in the unit of the size.
struct ScaledLineMetrics {
  // East Asian faces get the room that their lines need when `adjust_east_asian` is set.
  ScaledLineMetrics(const FontFaceInfo& face, float size, bool adjust_east_asian);

  float Ascent;
  float Descent;      // positive downwards
  float LineSpacing;  // from one baseline to the next

  float Height() const { return Ascent + Descent; }
};

// A font face at a size, with the style that its texts were asked in: how settings and drawing hold their fonts. Its
// users choose the unit of the size; barcode texts are in points.
class ScaledFont {
 public:
  // `style` holds FontStyle flags. Throws ArgumentNullException without a face.
  ScaledFont(float size, int32_t style, std::shared_ptr<const FontFace> face, bool adjust_east_asian = true,
             float stretch = 1);

  // The same font at another size, or with letters of another width.
  ScaledFont AtSize(float size) const { return ScaledFont(size, style_, face_, adjusts_east_asian_, stretch_); }
  ScaledFont Stretched(float stretch) const { return ScaledFont(size_, style_, face_, adjusts_east_asian_, stretch); }

  float Size() const { return size_; }
  // How much wider letters are than usual: not 1 where pixels are no squares.
  float Stretch() const { return stretch_; }
  int32_t Style() const { return style_; }
  const FontFace& Face() const { return *face_; }
  const ScaledLineMetrics& GetLineMetrics() const { return line_metrics_; }
  // How much farther apart letters stand that are thickened, where each is placed by the advances before it; 0 for all
  // others.
  float GetExtraAdvance() const;

 private:
  float size_;
  int32_t style_;
  std::shared_ptr<const FontFace> face_;
  bool adjusts_east_asian_;
  float stretch_;
  ScaledLineMetrics line_metrics_;
};

// True when a face is asked for a bold style that it does not have: its outlines are then thickened.
bool NeedsEmboldening(const FontFaceInfo& face, int32_t style);

}  // namespace tavix
