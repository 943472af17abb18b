#pragma once

#include <string>
#include <vector>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// PDF417: rows of codewords, each four bars and four spaces wide, between guards and row indicators. The base of the
// symbols that are parts of a series.
class Pdf417Symbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  // Throws InvalidCodeException when the text does not fit into the symbol.
  std::string Encode(const std::u16string& text) override;

 protected:
  // The setting Y is the height of a row.
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;

  // Codewords behind the data that tell which part of which series the symbol is.
  virtual std::vector<int> GetMacroControlBlock() const { return {}; }

 private:
  struct Grid {
    int Rows;
    int Columns;  // of codewords between the row indicators

    int Count() const { return Rows * Columns; }
  };

  Grid ChooseGrid(int codeword_count) const;
  std::string ToPattern(const std::vector<int>& codewords, Grid grid, int level) const;
  // The failure to throw for data that fits into no symbol.
  InvalidCodeException DoesNotFit(const std::string& fault) const;
};

}  // namespace tavix
