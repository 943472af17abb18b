#pragma once

#include <vector>

#include "base/reed_solomon_encoder.h"
#include "readers/common/photograph_test_helpers.h"
#include "symbology/data_matrix_placement.h"
#include "symbology/data_matrix_sizes.h"

namespace tavix {

// The codewords with check codewords behind them, dealt to the blocks from `first_check_block` on.
inline std::vector<int> AddCheckCodewords(const DataMatrixSize& size, std::vector<int> codewords,
                                          int first_check_block) {
  const ReedSolomonEncoder encoder(Gf256DataMatrix(), 1, size.CheckCodewords / size.Blocks);
  codewords.resize(size.TotalCodewords());
  for (int block = 0; block < size.Blocks; ++block) {
    std::vector<int> data;
    for (int i = block; i < size.DataCodewords; i += size.Blocks) data.push_back(codewords[i]);
    int place = size.DataCodewords + (block + size.Blocks - first_check_block) % size.Blocks;
    for (int check : encoder.Encode(data)) {
      codewords[place] = check;
      place += size.Blocks;
    }
  }
  return codewords;
}

// The symbol of all its codewords.
inline DrawnSymbol DrawCodewords(const DataMatrixSize& size, const std::vector<int>& codewords) {
  DrawnSymbol symbol{size.Columns, size.Rows, std::vector<uint8_t>(size.Columns * size.Rows)};
  for (int y = 0; y < size.Rows; ++y) {
    for (int x = 0; x < size.Columns; ++x) {
      const int column = x % (size.RegionColumns + 2);
      const int row = y % (size.RegionRows + 2);
      symbol.At(x, y) = column == 0 || row == size.RegionRows + 1 || (row == 0 && x % 2 == 0) ||
                        (column == size.RegionColumns + 1 && y % 2 == 1);
    }
  }
  int bit = 0;
  for (Point place : DataMatrixDataModules(size)) {
    symbol.At(place.X, place.Y) = codewords[bit / 8] >> (7 - bit % 8) & 1;
    ++bit;
  }
  return symbol;
}

// The symbol of a text below 128, one codeword a character, in its smallest square or in a size of one's own.
inline DrawnSymbol DrawDataMatrix(const std::vector<int>& data, const DataMatrixSize* size = nullptr) {
  if (!size) {
    size = kDataMatrixSizes.data();
    while (size->DataCodewords < static_cast<int>(data.size())) ++size;
  }
  // Behind the first pad encoders write others, which make no regular pattern.
  std::vector<int> codewords = data;
  if (static_cast<int>(codewords.size()) < size->DataCodewords) codewords.push_back(129);
  while (static_cast<int>(codewords.size()) < size->DataCodewords) {
    const int pad = 130 + 149 * (static_cast<int>(codewords.size()) + 1) % 253;
    codewords.push_back(pad > 254 ? pad - 254 : pad);
  }
  return DrawCodewords(*size, AddCheckCodewords(*size, codewords, size->DataCodewords % size->Blocks));
}

}  // namespace tavix
