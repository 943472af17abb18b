#include "readers/datamatrix/data_matrix_symbol_decoder.h"

#include <vector>

#include "base/reed_solomon_decoder.h"
#include "readers/datamatrix/encodation_decoder.h"
#include "symbology/data_matrix_placement.h"
#include "symbology/data_matrix_sizes.h"

namespace tavix {
namespace {

std::vector<int> ReadCodewords(const ModuleMatrix& modules, const DataMatrixSize& size) {
  std::vector<int> codewords(size.TotalCodewords());
  int bit = 0;
  for (Point place : DataMatrixDataModules(size)) {
    int& codeword = codewords[bit++ / 8];
    codeword = 2 * codeword + modules.Row(place.Y)[place.X];
  }
  return codewords;
}

// Corrects the codewords in place. The check codewords are dealt to the blocks from `first_check_block` on.
bool CorrectBlocks(std::vector<int>& codewords, const DataMatrixSize& size, int first_check_block) {
  const ReedSolomonDecoder decoder(Gf256DataMatrix(), 1);
  std::vector<int*> places;
  std::vector<int> block;
  for (int index = 0; index < size.Blocks; ++index) {
    places.clear();
    block.clear();
    for (int i = index; i < size.DataCodewords; i += size.Blocks) places.push_back(&codewords[i]);
    const int first_check = (index + size.Blocks - first_check_block) % size.Blocks;
    for (int i = size.DataCodewords + first_check; i < size.TotalCodewords(); i += size.Blocks) {
      places.push_back(&codewords[i]);
    }
    for (const int* place : places) block.push_back(*place);
    if (!decoder.Decode(block, size.CheckCodewords / size.Blocks)) return false;
    for (size_t i = 0; i < places.size(); ++i) *places[i] = block[i];
  }
  return true;
}

}  // namespace

std::optional<std::u16string> DecodeDataMatrixSymbol(const ModuleMatrix& modules) {
  const DataMatrixSize* size = FindDataMatrixSize(modules.Height, modules.Width);
  if (!size) return std::nullopt;
  const std::vector<int> read = ReadCodewords(modules, *size);
  // Dealing goes on where the data ended. In the largest size, whose data fill no whole round, some encoders start with
  // the first block again.
  const int next_block = size->DataCodewords % size->Blocks;
  std::vector<int> codewords = read;
  if (!CorrectBlocks(codewords, *size, next_block)) {
    codewords = read;
    if (next_block == 0 || !CorrectBlocks(codewords, *size, 0)) return std::nullopt;
  }
  return DecodeDataMatrixText({codewords.begin(), codewords.begin() + size->DataCodewords});
}

}  // namespace tavix
