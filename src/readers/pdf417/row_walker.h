#pragma once

#include <functional>
#include <span>
#include <vector>

#include "imaging/gray_image.h"
#include "readers/pdf417/codeword_scores.h"
#include "readers/pdf417/guard_track.h"
#include "readers/pdf417/parabola.h"
#include "readers/pdf417/symbol_column.h"

namespace tavix {

// Goes through a symbol column by column, from a guard to the other end. Each place is measured from the one beside it,
// whatever the surface is bent to, and what lies behind a hidden or torn part of the symbol doesn't matter.
class RowWalker {
 public:
  // Begins with the guard itself as the column.
  RowWalker(const GrayImage& image, const GuardTrack& guard, bool is_leftward);

  const SymbolColumn& Column() const { return column_; }
  void SetColumn(SymbolColumn column) { column_ = std::move(column); }
  // The lines that cross the guard. Those of a column reach farther, as rows need not cross it at right angles.
  double FirstLine() const { return first_line_; }
  double LastLine() const { return last_line_; }

  double LinesPerModule() const { return 1 / spacing_; }
  // Half the height of the guard, in modules.
  double HalfHeight() const { return (last_line_ - first_line_) / 2 * spacing_; }

  ChangedColumn Change(const SymbolColumn& column, const ColumnChange& change) const {
    return {column, change, {down_, (first_line_ + last_line_) / 2, (last_line_ - first_line_) / 2}};
  }

  // Tells how well a column lies on the picture.
  using Measure = std::function<double(const ChangedColumn&)>;

  // Climbs from a column to where `measure` is largest; `score` is its value there, before and after.
  SymbolColumn Refine(SymbolColumn column, const Measure& measure, double& score) const;

  struct RowFit {
    double Score = 0;  // the mean likeness of all lines inside the symbol; 0 when it can't be told where rows lie
    int Lines = 0;     // their number
    double Share = 0;  // of the rows, those that were seen
  };
  // Finds the rows in the current column. `likeness` tells, line by line, how much each looks like each row.
  RowFit FindRows(std::span<const float> likeness, int row_count);
  // The line at which a row begins.
  double RowEdge(double row) const { return row_edges_.At(row); }
  // The row that each line runs through, -1 outside of the symbol: the most likely way from the top to the bottom.
  // There may be fewer rows than `row_count` when their number isn't known.
  static std::vector<int> FollowRows(std::span<const float> likeness, int row_count, bool is_count_known);

  // The mean of `measure(line, row)`, at most 1 each, over lines near the ends of the rows: they tell most about where
  // rows lie. `least` as soon as it can't become greater than that.
  template <typename MeasureLine>
  double MeasureRows(MeasureLine measure, double least = -1) const {
    constexpr int kMostSampledRows = 12;
    const int step = (row_count_ + kMostSampledRows - 1) / kMostSampledRows;
    const int count = 2 * ((row_count_ + step - 1) / step);
    double missing = 0;  // to the greatest possible sum
    for (int row = 0; row < row_count_; row += step) {
      for (double part : {0.2, 0.8}) missing += 1 - measure(RowEdge(row + part), row);
      if (missing >= (1 - least) * count) return least;
    }
    return 1 - missing / count;
  }

  // Steps to the next column, which holds codewords, those of a row in the cluster with the index `clusters[row]`.
  void StepToCodewords(std::span<const int> clusters);

  CodewordScores ScoreLine(const ChangedColumn& column, double line) const;
  // How much a row of the current column looks like each codeword.
  CodewordScores ScoreRow(int row) const;

  const GrayImage& Image() const { return image_; }
  int Blur() const { return blur_; }

 private:
  const GrayImage& image_;
  int blur_;
  Vector2 down_;    // one module
  double spacing_;  // of the lines, in modules
  double first_line_;
  double last_line_;
  SymbolColumn column_;
  int row_count_ = 0;
  Parabola row_edges_;
};

}  // namespace tavix
