#include "encoders/datamatrix/data_matrix_symbol_builder.h"

#include "base/reed_solomon_encoder.h"
#include "symbology/data_matrix_placement.h"

namespace tavix {
namespace {

void AppendCheckCodewords(const DataMatrixSize& size, std::vector<int>& codewords) {
  const ReedSolomonEncoder encoder(Gf256DataMatrix(), 1, size.CheckCodewords / size.Blocks);
  codewords.resize(size.TotalCodewords());
  std::vector<int> block;
  for (int first = 0; first < size.Blocks; ++first) {
    block.clear();
    int i = first;
    for (; i < size.DataCodewords; i += size.Blocks) block.push_back(codewords[i]);
    for (int check : encoder.Encode(block)) {
      codewords[i] = check;
      i += size.Blocks;
    }
  }
}

}  // namespace

std::string BuildDataMatrixSymbol(const DataMatrixSize& size, std::vector<int> codewords) {
  AppendCheckCodewords(size, codewords);

  std::string pattern;
  pattern.reserve(static_cast<size_t>(size.Rows) * (size.Columns + 1));
  for (int y = 0; y < size.Rows; ++y) {
    for (int x = 0; x < size.Columns; ++x) {
      pattern += IsDataMatrixPatternDark(size, {x, y}).value_or(false) ? '1' : '0';
    }
    pattern += '\n';
  }
  auto darken = [&](Point module) { pattern[static_cast<size_t>(module.Y) * (size.Columns + 1) + module.X] = '1'; };

  const std::vector<Point> modules = DataMatrixDataModules(size);
  for (size_t bit = 0; bit < modules.size(); ++bit) {
    if (codewords[bit / 8] >> (7 - bit % 8) & 1) darken(modules[bit]);
  }
  // In some sizes four modules at the bottom right are left over. They show a fixed pattern.
  if (static_cast<size_t>(size.DataRows()) * size.DataColumns() > modules.size()) {
    darken({size.Columns - 2, size.Rows - 2});
    darken({size.Columns - 3, size.Rows - 3});
  }
  return pattern;
}

}  // namespace tavix
