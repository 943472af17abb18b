#include "encoders/linear/opc_symbology.h"

#include "symbology/check_digits.h"

namespace tavix {

std::string OpcSymbology::Encode(const std::u16string& text) { return ToPattern(ShowNumber(text, 9, OpcCheckDigit)); }

}  // namespace tavix
