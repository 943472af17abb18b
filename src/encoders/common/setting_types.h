#pragma once

#include <cstdint>

#include "graphics/drawing_pen.h"            // DashStyle
#include "graphics/drawing_string_format.h"  // StringAlignment

namespace tavix {

// The choices that a caller makes about a barcode. They arrive as plain numbers from outside, so every variable of
// these types may also hold a number without a name; the comments tell what such a number does.

// The unit of all sizes. Any other number counts as pixels.
enum class GraphicsUnit : int32_t {
  Display = 1,  // 1/75 inch
  Pixel = 2,
  Point = 3,  // 1/72 inch
  Inch = 4,
  Document = 5,  // 1/300 inch
  Millimeter = 6,
};

// Whether check characters are drawn. Symbologies whose readers insist on them draw them in every mode but Refused.
// Any other number counts as Off.
enum class CheckSumMode : int32_t {
  Off = 0,
  Standard = 1,  // where they are usual for the symbology
  Always = 2,    // also where they are optional
  Refused = 4,   // no symbol rather than one with check characters
};

// The bars around ITF-14 that keep a slanted scan from reading a part. Any other number: none.
enum class ITF14BorderType : int32_t { None = 0, Frame = 1, TopAndBottom = 2 };

// The code set in which a Code 128 symbol begins. Any other number: chosen from the text.
enum class Code128SetMode : int32_t { A = 0, B = 1, C = 2, Auto = 3 };

// The letter at an end of a Codabar symbol. Small letters count as capitals, any other number is refused.
enum class CodabarChar : int16_t { A = 'A', B = 'B', C = 'C', D = 'D' };

// Stored for callers; rows and columns decide about the shape.
enum class DataMatrixSymbolShape : int32_t { Auto = 0 };

// Any other number is refused.
enum class Pdf417DataMode : int32_t { Auto = 0, Text = 1, Numeric = 2, Byte = 3 };

// The level is the number: below 0 it counts as 0, above 8 it is refused.
enum class Pdf417ECL : int32_t { Level0, Level1, Level2, Level3, Level4, Level5, Level6, Level7, Level8 };

// Any other number: chosen from the text.
enum class QRCodeDataMode : int32_t { Auto = 0, Numeric = 1, AlphaNumber = 2, Byte = 4 };

// Any other number is refused.
enum class QRCodeECL : int32_t { L = 0, M = 1, Q = 2, H = 3 };

// Stored for callers; only DpiX and DpiY decide about sizes.
enum class ResolutionType : int32_t { Graphics = 0, UseDpi = 1, Printer = 2 };

// Stored for callers; texts are always drawn the same way.
enum class TextRenderingHint : int32_t { SystemDefault = 0 };

// Where the text of the data stands.
enum class TextPosition : int32_t { Above = 0, Below = 1, Hidden = 2 };

}  // namespace tavix
