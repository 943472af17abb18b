#pragma once

#include <span>
#include <vector>

#include "imaging/gray_image.h"
#include "imaging/vector2.h"

namespace tavix {

// How a column differs from what was expected. The first three hold for its middle, the others tell how much more it is
// at its lower end.
struct ColumnChange {
  double Width = 0;  // as a share
  double Drop = 0;   // of the far end of each line, in modules for each module on the way
  double Shift = 0;  // of whole lines downwards, in modules
  double WidthGrowth = 0;
  double DropGrowth = 0;
  double ShiftGrowth = 0;

  ColumnChange Times(double factor) const {
    return {factor * Width,       factor * Drop,       factor * Shift,
            factor * WidthGrowth, factor * DropGrowth, factor * ShiftGrowth};
  }
};

// A column of a symbol, crossed by lines that follow the rows from one side of it, the near one, to the other.
class SymbolColumn {
 public:
  SymbolColumn() = default;
  // `near` are the places where the lines enter the column, `way` leads from there to where they leave it.
  SymbolColumn(std::vector<Vector2> near, std::vector<Vector2> way, int modules, bool is_leftward);

  int Lines() const { return static_cast<int>(near_.size()); }
  // Between the lines and beyond them, too.
  Vector2 Near(double line) const { return Interpolate(near_, line); }
  Vector2 Far(double line) const { return Near(line) + Interpolate(way_, line); }
  // One module along the rows, as they are read.
  Vector2 Module(double line) const { return (is_leftward_ ? -1.0 : 1.0) / modules_ * Interpolate(way_, line); }

  // The column behind this one, whose modules are expected to be as wide.
  SymbolColumn GetNext(int modules) const;
  // `down` is one module downwards, `middle` the line for which the change holds, `half_height` the number of lines
  // from there to the lower end.
  SymbolColumn Change(const ColumnChange& change, Vector2 down, double middle, double half_height) const;

  // The grays along a line as rows are read, evenly spaced, from `margin` modules in front of the column to as many
  // behind it.
  void Sample(const GrayImage& image, double line, double margin, std::span<float> grays) const;

 private:
  static Vector2 Interpolate(const std::vector<Vector2>& places, double line);

  std::vector<Vector2> near_;
  std::vector<Vector2> way_;
  std::vector<Vector2> expected_way_;  // before any change
  int modules_ = 0;
  bool is_leftward_ = false;
  double stretch_ = 0;
};

}  // namespace tavix
