#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"
#include "symbology/data_matrix_sizes.h"

namespace tavix {

// Data Matrix (ECC 200): the smallest square that holds the text, or the size that RowCount and ColumnCount ask for.
// Text with characters above 255 is written as UTF-8.
class DataMatrixEncoder : public SymbologyRenderer {
 public:
  // Throws BarcodeException when RowCount and ColumnCount name no size.
  explicit DataMatrixEncoder(GeneratorContext context);

  // A text that begins with the character 232, the codeword of FNC1, and a digit, and is plain ASCII otherwise, is GS1
  // data: there each 232 is FNC1.
  std::string Encode(const std::u16string& text) override;

 protected:
  // The symbol for a text of bytes, or of characters below 128 and kFnc1.
  // Throws InvalidCodeException when it does not fit.
  std::string EncodeCodewords(const std::u16string& text) const;

 private:
  // The size for so many codewords.
  const DataMatrixSize& SelectSize(size_t codeword_count) const;

  const DataMatrixSize* requested_size_ = nullptr;
};

}  // namespace tavix
