#pragma once

#include <algorithm>
#include <vector>

#include "imaging/gray_image.h"

namespace tavix {

struct Least {
  static constexpr uint8_t kNeutral = 255;
  static uint8_t Of(uint8_t a, uint8_t b) { return a < b ? a : b; }
};
struct Greatest {
  static constexpr uint8_t kNeutral = 0;
  static uint8_t Of(uint8_t a, uint8_t b) { return a > b ? a : b; }
};

// The least or greatest value of the window around every pixel, 2 * radius + 1 pixels a side and clipped to the image,
// row by row from the top. The cost hardly grows with the window:
// - Along a row, the extreme of 2, 4, 8 ... pixels is that of two halves, and two such stretches, overlapping, make up
//   the window.
// - Down the columns, rows are cut into blocks as high as the window, so that each window is the end of one block and
//   the beginning of the next. Extremes from each row to the end of its block are made when the block is complete, the
//   one from the beginning grows with the rows of the next.
template <typename Pick>
class WindowExtremes {
 public:
  // Keeps a reference to the image.
  WindowExtremes(const GrayImage& image, int radius)
      : image_(image),
        side_radius_(std::min(radius, image.Width)),
        radius_(std::min(radius, image.Height)),
        line_(image.Width + 2 * side_radius_, Pick::kNeutral),
        pairs_{std::vector<uint8_t>(line_.size()), std::vector<uint8_t>(line_.size())},
        block_(std::min(2 * radius_ + 1, image.Height) * size_t(image.Width)),
        from_start_(image.Width, Pick::kNeutral),
        result_(image.Width) {
    for (int y = 0; y < radius_; ++y) Enter(y);
  }

  // Valid until the next call, of which there may be one for each row.
  const uint8_t* NextRow() {
    int last = row_++ + radius_;
    Enter(last);
    int first_in_block = last % BlockHeight() + 1;
    if (first_in_block >= finished_rows_) return from_start_.data();
    Combine(result_.data(), from_start_.data(), BlockRow(first_in_block), image_.Width);
    return result_.data();
  }

 private:
  static void Combine(uint8_t* __restrict result, const uint8_t* __restrict a, const uint8_t* __restrict b, int count) {
    for (int x = 0; x < count; ++x) result[x] = Pick::Of(a[x], b[x]);
  }
  static void Include(uint8_t* __restrict values, const uint8_t* __restrict more, int count) {
    for (int x = 0; x < count; ++x) values[x] = Pick::Of(values[x], more[x]);
  }

  int BlockHeight() const { return 2 * radius_ + 1; }
  uint8_t* BlockRow(int row) { return block_.data() + size_t(row) * image_.Width; }

  // Takes in row y, which may lie below the image.
  void Enter(int y) {
    int row_in_block = y % BlockHeight();
    if (row_in_block == 0) {
      int finished = y - BlockHeight();
      finished_rows_ = finished < 0 ? 0 : std::clamp(image_.Height - finished, 0, BlockHeight());
      for (int row = finished_rows_ - 2; row >= 0; --row) Include(BlockRow(row), BlockRow(row + 1), image_.Width);
      std::fill(from_start_.begin(), from_start_.end(), Pick::kNeutral);
    }
    if (y >= image_.Height) return;

    // The finished block's row that this one replaces is no longer part of any window.
    PickAlongRow(image_.Row(y), BlockRow(row_in_block));
    Include(from_start_.data(), BlockRow(row_in_block), image_.Width);
  }

  void PickAlongRow(const uint8_t* row, uint8_t* result) {
    std::copy_n(row, image_.Width, line_.data() + side_radius_);
    int window = 2 * side_radius_ + 1;
    const uint8_t* stretches = line_.data();  // the extremes of `length` pixels from each on
    int length = 1;
    for (int turn = 0; 2 * length <= window; turn ^= 1, length *= 2) {
      uint8_t* longer = pairs_[turn].data();
      Combine(longer, stretches, stretches + length, static_cast<int>(line_.size()) - length);
      stretches = longer;
    }
    Combine(result, stretches, stretches + window - length, image_.Width);
  }

  const GrayImage& image_;
  int side_radius_;
  int radius_;
  int row_ = 0;
  std::vector<uint8_t> line_;  // a row between neutral pixels
  std::vector<uint8_t> pairs_[2];
  std::vector<uint8_t> block_;       // the rows of this block so far, below them what is left of the finished one
  int finished_rows_ = 0;            // of the finished block that lay in the image
  std::vector<uint8_t> from_start_;  // over this block's rows so far
  std::vector<uint8_t> result_;
};

}  // namespace tavix
