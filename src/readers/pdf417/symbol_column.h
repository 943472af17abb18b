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

// What changes are measured by.
struct ColumnFrame {
  Vector2 Down;           // one module downwards
  double Middle = 0;      // the line for which a change holds
  double HalfHeight = 1;  // the number of lines from there to the lower end
};

// A line through a column: where it enters, and the way from there to where it leaves.
struct ColumnLine {
  Vector2 Near;
  Vector2 Way;
};

// A column of a symbol, crossed by lines that follow the rows from one side of it, the near one, to the other.
class SymbolColumn {
 public:
  SymbolColumn() = default;
  SymbolColumn(std::vector<ColumnLine> lines, int modules, bool is_leftward);

  int Lines() const { return static_cast<int>(lines_.size()); }
  // Places between the lines and beyond them, too.
  Vector2 Near(double line) const { return GetLine(line).Near; }
  Vector2 Far(double line) const;
  // One module along the rows, as they are read.
  Vector2 Module(double line) const { return (is_leftward_ ? -1.0 : 1.0) / modules_ * GetLine(line).Way; }

  // The column behind this one, whose modules are expected to be as wide.
  SymbolColumn GetNext(int modules) const;

 private:
  friend class ChangedColumn;

  ColumnLine GetLine(double line) const;

  std::vector<ColumnLine> lines_;
  std::vector<Vector2> expected_ways_;  // before any change
  int modules_ = 0;
  bool is_leftward_ = false;
  double stretch_ = 0;
};

// A column as it would be with a change. Most changes are only tried out, on a few lines: no other line is changed
// before Apply. The column has to live on.
class ChangedColumn {
 public:
  ChangedColumn(const SymbolColumn& column, const ColumnChange& change = {}, const ColumnFrame& frame = {});

  SymbolColumn Apply() const;

  // The grays along a line as rows are read, evenly spaced, from `margin` modules in front of the column to as many
  // behind it.
  void Sample(const GrayImage& image, double line, double margin, std::span<float> grays) const;

 private:
  ColumnLine GetLine(int line) const;

  const SymbolColumn& column_;
  ColumnChange change_;
  ColumnFrame frame_;
  double stretch_;
};

}  // namespace tavix
