#pragma once

#include <array>
#include <span>

#include "canvas/bitmap.h"
#include "graphics/drawing_color.h"

namespace tavix {

// Changes the colors of a whole image in place. Channels count without their alpha, as DrawingColor has them.
struct ImageAttributes {
  struct ColorChange {
    DrawingColor Old;
    DrawingColor New;
  };
  // Row i says what channel i adds to each channel of the result, in the order red, green, blue, alpha; the last row is
  // added to all pixels. Channels run from 0 to 1.
  using ColorMatrix = std::array<std::array<float, 5>, 5>;

  // Pixels of exactly an old color, alpha included, get the new one. The first change that fits counts.
  static void RemapColors(canvas::Bitmap& image, std::span<const ColorChange> changes);
  static void ApplyColorMatrix(canvas::Bitmap& image, const ColorMatrix& matrix);
  // The matrix that does what the first one does and then the second, without a limit to the channels in between.
  static ColorMatrix MultiplyColorMatrices(const ColorMatrix& first, const ColorMatrix& second);
  // White where a channel reaches `threshold`, from 0 to 1, and black elsewhere. Any other threshold changes nothing.
  static void ApplyThreshold(canvas::Bitmap& image, float threshold);
  // Below 1 the image becomes transparent; from 1 on, and below 0, it stays as it is.
  static void ApplyOpacity(canvas::Bitmap& image, float opacity);
};

}  // namespace tavix
