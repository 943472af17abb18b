#pragma once

#include <string>

#include "encoders/datamatrix/data_matrix_encoder.h"

namespace tavix {

// GS1 element strings in Data Matrix, each identifier in brackets: (01)95012345678903(10)ABC123.
class Gs1DataMatrixSymbology : public DataMatrixEncoder {
 public:
  using DataMatrixEncoder::DataMatrixEncoder;

  // Throws BarcodeException for a text of another form, an unknown identifier or data of a wrong length.
  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
