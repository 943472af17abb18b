#include "readers/datamatrix/data_matrix_symbol_decoder.h"

#include <gtest/gtest.h>

#include <random>

#include "readers/datamatrix/data_matrix_test_helpers.h"

namespace tavix {
namespace {

std::optional<std::u16string> Decode(const DrawnSymbol& symbol) {
  ModuleMatrix modules(symbol.Width, symbol.Height);
  modules.Pixels.assign(symbol.Modules.begin(), symbol.Modules.end());
  return DecodeDataMatrixSymbol(modules);
}

// As many codewords as the size holds, which spell `text`.
std::vector<int> MakeCodewords(const DataMatrixSize& size, std::u16string& text) {
  std::vector<int> codewords;
  for (int i = 0; i < size.DataCodewords; ++i) {
    text += static_cast<char16_t>(u'!' + i * 7 % 90);
    codewords.push_back(text.back() + 1);
  }
  return codewords;
}

TEST(DataMatrixSymbolDecoder, ReadsTheStandardsExample) {
  EXPECT_EQ(Decode(DrawCodewords(kDataMatrixSizes[0], {142, 164, 186, 114, 25, 5, 88, 102})), u"123456");
}

TEST(DataMatrixSymbolDecoder, RepairsHalfAsManyCodewordsAsThereAreForChecks) {
  std::mt19937 random(1);
  for (const DataMatrixSize& size : kDataMatrixSizes) {
    std::u16string text;
    std::vector<int> codewords = AddCheckCodewords(size, MakeCodewords(size, text), size.DataCodewords % size.Blocks);
    // The first codewords of the first block.
    const int repaired = size.CheckCodewords / size.Blocks / 2;
    for (int i = 0; i < repaired; ++i) codewords[i * size.Blocks] ^= 1 + static_cast<int>(random() % 255);
    EXPECT_EQ(Decode(DrawCodewords(size, codewords)), text) << size.Rows << " x " << size.Columns;
    codewords[repaired * size.Blocks] ^= 255;
    EXPECT_NE(Decode(DrawCodewords(size, codewords)), text) << size.Rows << " x " << size.Columns;
  }
}

TEST(DataMatrixSymbolDecoder, ReadsBothOrdersOfTheLargestSize) {
  const DataMatrixSize& size = *FindDataMatrixSize(144, 144);
  for (int first_check_block : {0, 8}) {
    std::u16string text;
    const std::vector<int> data = MakeCodewords(size, text);
    EXPECT_EQ(Decode(DrawCodewords(size, AddCheckCodewords(size, data, first_check_block))), text);
  }
}

TEST(DataMatrixSymbolDecoder, KnowsItsSizes) {
  for (auto [columns, rows] : {std::pair(8, 8), {11, 11}, {8, 18}, {146, 146}}) {
    EXPECT_EQ(DecodeDataMatrixSymbol(ModuleMatrix(columns, rows)), std::nullopt);
  }
}

}  // namespace
}  // namespace tavix
