#pragma once

#include <cstdint>
#include <vector>

#include "base/reed_solomon_encoder.h"
#include "readers/common/photograph_test_helpers.h"
#include "symbology/micro_pdf417_tables.h"
#include "symbology/pdf417_patterns.h"

namespace tavix {

// Writes patterns one behind the other into a symbol, all rows of modules of a symbol's row at once.
class PatternPen {
 public:
  PatternPen(DrawnSymbol& symbol, int top, int height) : symbol_(symbol), top_(top), height_(height) {}

  void Draw(uint64_t widths) {
    uint8_t dark = 1;
    for (int shift = 60; shift >= 0; shift -= 4) {
      const int width = static_cast<int>(widths >> shift & 15);
      if (width == 0) continue;
      for (int i = 0; i < width; ++i, ++x_) {
        for (int y = top_; y < top_ + height_; ++y) symbol_.At(x_, y) = dark;
      }
      dark ^= 1;
    }
  }

 private:
  DrawnSymbol& symbol_;
  int top_;
  int height_;
  int x_ = 0;
};

inline std::vector<int> AddCheckCodewords(std::vector<int> data, int check_count) {
  const std::vector<int> check = PrimeReedSolomonEncoder(Gf929(), 1, check_count).Encode(data);
  data.insert(data.end(), check.begin(), check.end());
  return data;
}

// The symbol that holds `codewords`, check codewords included.
inline DrawnSymbol DrawPdf417(const std::vector<int>& codewords, int columns, int level, int row_height = 3) {
  const int rows = static_cast<int>(codewords.size()) / columns;
  const int width = 17 * (columns + 4) + 1;
  DrawnSymbol symbol{width, rows * row_height, std::vector<uint8_t>(width * rows * row_height)};
  const int facts[] = {(rows - 1) / 3, 3 * level + (rows - 1) % 3, columns - 1};
  for (int row = 0; row < rows; ++row) {
    const auto& cluster = kPdf417Patterns[row % 3];
    PatternPen pen(symbol, row * row_height, row_height);
    pen.Draw(0x81111113);
    pen.Draw(cluster[row / 3 * 30 + facts[row % 3]]);
    for (int column = 0; column < columns; ++column) pen.Draw(cluster[codewords[row * columns + column]]);
    pen.Draw(cluster[row / 3 * 30 + facts[(row + 2) % 3]]);
    pen.Draw(0x711311121);
  }
  return symbol;
}

inline DrawnSymbol DrawMicroPdf417(const std::vector<int>& codewords, const MicroPdf417Size& size, int row_height = 2) {
  const int width = 17 * size.Columns + (size.CenterAddress == 0 ? 21 : 31);
  DrawnSymbol symbol{width, size.Rows * row_height, std::vector<uint8_t>(width * size.Rows * row_height)};
  for (int row = 0; row < size.Rows; ++row) {
    auto address = [&](int first) { return (first - 1 + row) % 52; };
    PatternPen pen(symbol, row * row_height, row_height);
    pen.Draw(kSideRowAddresses[address(size.LeftAddress)]);
    for (int column = 0; column < size.Columns; ++column) {
      if (size.CenterAddress != 0 && column == size.Columns - 2) {
        pen.Draw(kCenterRowAddresses[address(size.CenterAddress)]);
      }
      pen.Draw(kPdf417Patterns[address(size.LeftAddress) % 3][codewords[row * size.Columns + column]]);
    }
    pen.Draw(kSideRowAddresses[address(size.RightAddress)]);
    pen.Draw(0x1);
  }
  return symbol;
}

}  // namespace tavix
