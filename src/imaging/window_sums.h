#pragma once

#include <algorithm>
#include <type_traits>
#include <utility>
#include <vector>

#include "imaging/rasters.h"

namespace tavix {

// The sum of the window around every pixel, 2 * radius + 1 pixels a side and clipped to the image, row by row from the
// top. Reads the rows of a Raster, or of RecentRows.
//
// The window slides down: each column's sum gains the row that enters below and loses the one that leaves above, and a
// window's sum is the difference of two running sums along the columns. So a pixel costs the same at any radius.
// Sums of whole numbers are exact in double; in an unsigned type they may wrap on the way, the differences don't.
template <typename Rows, typename Sum = double>
class WindowSums {
 public:
  // Keeps a reference to the rows.
  WindowSums(const Rows& rows, int radius)
      : rows_(rows),
        radius_(std::min(radius, rows.Height)),
        side_radius_(std::min(radius, rows.Width)),
        columns_(rows.Width),
        running_(rows.Width + 2 * side_radius_ + 1),
        sums_(rows.Width) {}

  // Reads no further than `radius` rows below the one whose sums it returns. They are valid until the next call, of
  // which there may be one for each row.
  const Sum* NextRow() {
    if (next_ == 0) {
      for (int y = 0; y < radius_; ++y) Slide(y, -1);
    }
    Slide(next_ + radius_, next_ - radius_ - 1);
    ++next_;

    int width = rows_.Width;
    Sum* running = running_.data();
    Sum total = RunningSums(running + side_radius_, columns_.data(), width);
    std::fill_n(running + side_radius_ + width, side_radius_ + 1, total);
    Subtract(sums_.data(), running + 2 * side_radius_ + 1, running, width);
    return sums_.data();
  }

 private:
  using Value = std::remove_cvref_t<decltype(*std::declval<const Rows&>().Row(0))>;

  // Either row may lie outside the image.
  void Slide(int enter, int leave) {
    if (enter < rows_.Height && leave >= 0) {
      ExchangeRow(columns_.data(), rows_.Row(enter), rows_.Row(leave), rows_.Width);
    } else if (enter < rows_.Height) {
      AddRow(columns_.data(), rows_.Row(enter), rows_.Width);
    } else if (leave >= 0) {
      RemoveRow(columns_.data(), rows_.Row(leave), rows_.Width);
    }
  }

  static void ExchangeRow(Sum* __restrict columns, const Value* __restrict enter, const Value* __restrict leave,
                          int width) {
    for (int x = 0; x < width; ++x) columns[x] += static_cast<Sum>(enter[x]) - static_cast<Sum>(leave[x]);
  }
  static void AddRow(Sum* __restrict columns, const Value* __restrict row, int width) {
    for (int x = 0; x < width; ++x) columns[x] += row[x];
  }
  static void RemoveRow(Sum* __restrict columns, const Value* __restrict row, int width) {
    for (int x = 0; x < width; ++x) columns[x] -= row[x];
  }
  static void Subtract(Sum* __restrict sums, const Sum* __restrict right, const Sum* __restrict left, int width) {
    for (int x = 0; x < width; ++x) sums[x] = right[x] - left[x];
  }

  // running[x] = the sum of the columns left of x. Four at a time, so that only every fourth addition has to wait for
  // the one before. Returns the sum of all.
  static Sum RunningSums(Sum* __restrict running, const Sum* __restrict columns, int width) {
    Sum total = 0;
    int x = 0;
    for (; x + 4 <= width; x += 4) {
      Sum two = columns[x] + columns[x + 1];
      Sum three = two + columns[x + 2];
      running[x] = total;
      running[x + 1] = total + columns[x];
      running[x + 2] = total + two;
      running[x + 3] = total + three;
      total += three + columns[x + 3];
    }
    for (; x < width; ++x) {
      running[x] = total;
      total += columns[x];
    }
    return total;
  }

  const Rows& rows_;
  int radius_;
  int side_radius_;
  int next_ = 0;
  std::vector<Sum> columns_;
  std::vector<Sum> running_;  // with the first and the last repeated `side_radius_` times
  std::vector<Sum> sums_;
};

// How many pixels the clipped windows around the pixels of a row hold.
class WindowCounts {
 public:
  WindowCounts(int width, int height, int radius);

  // Valid until the next call.
  const float* OfRow(int y);

 private:
  int height_;
  int radius_;
  int rows_ = 0;  // in the windows of the last row asked for
  std::vector<float> columns_;
  std::vector<float> counts_;
};

// The mean of the same windows.
template <typename Rows>
class WindowMeans {
 public:
  WindowMeans(const Rows& rows, int radius)
      : sums_(rows, radius), counts_(rows.Width, rows.Height, radius), means_(rows.Width) {}

  // As WindowSums::NextRow.
  const float* NextRow() {
    Divide(means_.data(), sums_.NextRow(), counts_.OfRow(next_++), static_cast<int>(means_.size()));
    return means_.data();
  }

 private:
  static void Divide(float* __restrict means, const double* __restrict sums, const float* __restrict counts,
                     int width) {
    for (int x = 0; x < width; ++x) means[x] = static_cast<float>(sums[x]) / counts[x];
  }

  int next_ = 0;
  WindowSums<Rows> sums_;
  WindowCounts counts_;
  std::vector<float> means_;
};

// An image that one pass makes and another follows at a few rows' distance: only the last rows are kept.
template <typename T>
class RecentRows {
 public:
  const int Width;
  const int Height;

  RecentRows(int width, int height, int kept)
      : Width(width), Height(height), kept_(std::min(kept, height)), rows_(width, kept_, kUnfilled) {}

  T* Row(int y) { return rows_.Row(y % kept_); }
  const T* Row(int y) const { return rows_.Row(y % kept_); }

 private:
  int kept_;
  Raster<T> rows_;
};

// For small images whose means are read here and there.
template <typename T>
FloatImage ComputeWindowMeans(const Raster<T>& image, int radius) {
  FloatImage means(image.Width, image.Height, kUnfilled);
  WindowMeans rows(image, radius);
  for (int y = 0; y < image.Height; ++y) std::copy_n(rows.NextRow(), image.Width, means.Row(y));
  return means;
}

}  // namespace tavix
