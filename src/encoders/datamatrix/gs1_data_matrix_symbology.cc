#include "encoders/datamatrix/gs1_data_matrix_symbology.h"

#include <algorithm>

#include "base/exception.h"
#include "base/utf.h"
#include "encoders/common/gs1_elements.h"

namespace tavix {

std::string Gs1DataMatrixSymbology::Encode(const std::u16string& text) {
  // FNC1 exists only where the data is written as ASCII.
  if (std::ranges::any_of(text, [](char16_t character) { return character >= 128; })) {
    throw BarcodeException("GS1 data: only ASCII characters are allowed, not '" + Utf16ToUtf8(text) + "'.");
  }
  return EncodeCodewords(JoinGs1Elements(text));
}

}  // namespace tavix
