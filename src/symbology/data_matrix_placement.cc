#include "symbology/data_matrix_placement.h"

#include <cstddef>
#include <cstdint>
#include <utility>

namespace tavix {
namespace {

// Rows and columns are those of the data area, without finder and timing lines.
class Placement {
 public:
  explicit Placement(const DataMatrixSize& size)
      : size_(size),
        rows_(size.DataRows()),
        columns_(size.DataColumns()),
        taken_(static_cast<size_t>(rows_) * columns_, 0) {
    modules_.reserve(size_t{8} * size.TotalCodewords());
  }

  // Codewords follow each other on diagonals, upwards and downwards in turn. Where a diagonal meets certain corners, a
  // codeword is split over the corners.
  std::vector<Point> Place() {
    int row = 4;
    int column = 0;
    do {
      PlaceCorner(row, column);
      do {
        PlaceCodeword(row, column);
        row -= 2;
        column += 2;
      } while (row >= 0 && column < columns_);
      row += 1;
      column += 3;
      do {
        PlaceCodeword(row, column);
        row += 2;
        column -= 2;
      } while (row < rows_ && column >= 0);
      row += 3;
      column += 1;
    } while (row < rows_ || column < columns_);
    return std::move(modules_);
  }

 private:
  // The usual shape: a 3 x 3 square without its top right module, with (row, column) at its bottom right.
  void PlaceCodeword(int row, int column) {
    if (row < 0 || row >= rows_ || column < 0 || column >= columns_ || taken_[row * columns_ + column]) return;
    PlaceModule(row - 2, column - 2);
    PlaceModule(row - 2, column - 1);
    PlaceModule(row - 1, column - 2);
    PlaceModule(row - 1, column - 1);
    PlaceModule(row - 1, column);
    PlaceModule(row, column - 2);
    PlaceModule(row, column - 1);
    PlaceModule(row, column);
  }

  void PlaceCorner(int row, int column) {
    struct Module {
      int Row;     // negative: from the bottom
      int Column;  // negative: from the right
    };
    static constexpr Module kCorners[4][8] = {
        {{-1, 0}, {-1, 1}, {-1, 2}, {0, -2}, {0, -1}, {1, -1}, {2, -1}, {3, -1}},
        {{-3, 0}, {-2, 0}, {-1, 0}, {0, -4}, {0, -3}, {0, -2}, {0, -1}, {1, -1}},
        {{-3, 0}, {-2, 0}, {-1, 0}, {0, -2}, {0, -1}, {1, -1}, {2, -1}, {3, -1}},
        {{-1, 0}, {-1, -1}, {0, -3}, {0, -2}, {0, -1}, {1, -3}, {1, -2}, {1, -1}},
    };
    int corner;
    if (row == rows_ && column == 0) {
      corner = 0;
    } else if (row == rows_ - 2 && column == 0 && columns_ % 4 != 0) {
      corner = 1;
    } else if (row == rows_ - 2 && column == 0 && columns_ % 8 == 4) {
      corner = 2;
    } else if (row == rows_ + 4 && column == 2 && columns_ % 8 == 0) {
      corner = 3;
    } else {
      return;
    }
    for (const Module& module : kCorners[corner]) {
      TakeModule(module.Row < 0 ? module.Row + rows_ : module.Row,
                 module.Column < 0 ? module.Column + columns_ : module.Column);
    }
  }

  // Parts of a codeword beyond the top or left edge go on at the opposite one, shifted.
  void PlaceModule(int row, int column) {
    if (row < 0) {
      row += rows_;
      column += 4 - (rows_ + 4) % 8;
    }
    if (column < 0) {
      column += columns_;
      row += 4 - (columns_ + 4) % 8;
    }
    TakeModule(row, column);
  }

  void TakeModule(int row, int column) {
    taken_[row * columns_ + column] = 1;
    modules_.push_back({column + 2 * (column / size_.RegionColumns) + 1, row + 2 * (row / size_.RegionRows) + 1});
  }

  const DataMatrixSize& size_;
  int rows_;
  int columns_;
  std::vector<uint8_t> taken_;
  std::vector<Point> modules_;
};

}  // namespace

std::vector<Point> DataMatrixDataModules(const DataMatrixSize& size) { return Placement(size).Place(); }

std::optional<bool> IsDataMatrixPatternDark(const DataMatrixSize& size, Point module) {
  const int column = module.X % (size.RegionColumns + 2);
  const int row = module.Y % (size.RegionRows + 2);
  // Each region has a solid line on its left and at its bottom, and one of alternating modules at its top and right.
  if (column == 0 || row == size.RegionRows + 1) return true;
  if (row == 0) return module.X % 2 == 0;
  if (column == size.RegionColumns + 1) return module.Y % 2 == 1;
  return std::nullopt;
}

}  // namespace tavix
