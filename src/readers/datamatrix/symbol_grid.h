#pragma once

#include <array>
#include <vector>

#include "imaging/gray_image.h"
#include "imaging/projective_transform.h"
#include "readers/datamatrix/solid_corner.h"
#include "readers/datamatrix/symbol_outline.h"

namespace tavix {

// How a symbol lies around a tube: half of the angle that its rows or its columns cover, in radians, 0 when they are
// straight; and how far that moves the middle of the rows and of the columns to the side.
struct Bend {
  double RowAngle = 0;
  double ColumnAngle = 0;
  Vector2 RowBow;
  Vector2 ColumnBow;
};

// Where the modules of a symbol lie in the picture.
class SymbolGrid {
 public:
  // The corners in the order top left, top right, bottom right, bottom left of the symbol.
  SymbolGrid(const std::array<Vector2, 4>& corners, int columns, int rows, const Bend& bend);

  int Columns() const { return columns_; }
  int Rows() const { return rows_; }
  const std::array<Vector2, 4>& GetCorners() const { return corners_; }
  const Bend& GetBend() const { return bend_; }

  // Module (0, 0) reaches from (0, 0) to (1, 1).
  Vector2 At(double x, double y) const;

  // How well the modules of the two timing lines alternate: 1 when all are as they should be, about 0 where there are
  // no such lines.
  double MeasureTiming(const GrayImage& image, Ink color) const;
  // Moves the corners to where the modules fit best. False when the timing lines don't fit then: there is no symbol.
  bool Refine(const GrayImage& image, Ink color);

 private:
  int columns_;
  int rows_;
  std::array<Vector2, 4> corners_;
  Bend bend_;
  ProjectiveTransform transform_;
};

enum class Surface { Flat, Tube };

// The grids of all sizes that a symbol with this outline may have, the likeliest first.
std::vector<SymbolGrid> MatchSizes(const GrayImage& image, const SymbolOutline& outline, const SolidCorner& corner,
                                   Surface surface);

}  // namespace tavix
