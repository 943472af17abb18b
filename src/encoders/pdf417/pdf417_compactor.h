#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "encoders/common/setting_types.h"

namespace tavix {

// From text to the data codewords of PDF417. One symbol is written in one way throughout: as text, digits or bytes.
namespace Pdf417Compactor {

// A text, whose characters are bytes, as it is to be written. In all modes but Byte a tilde stands in front of
// characters that are hard to type:
//   ~A to ~Z         the control characters 1 to 26
//   ~000 to ~255     the character with this code
//   ~1               the separator of GS1 elements
//   ~~               a tilde, like one in front of anything else
std::u16string Prepare(std::u16string_view bytes, Pdf417DataMode mode);

// The codewords of a prepared text, which is not empty. A text for which the mode lacks a character is written as
// bytes.
std::vector<int> Compact(std::u16string_view text, Pdf417DataMode mode);

}  // namespace Pdf417Compactor
}  // namespace tavix
