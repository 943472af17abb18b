#pragma once

#include <string>
#include <string_view>

namespace tavix {

// The add-on to the right of EAN and UPC symbols: two digits (issue number) or five (price).
struct SupplementEncoder {
  // Brings a caller's text to the digits that are drawn: none, two or five. "7" counts as "70", a longer text is cut.
  static std::u16string Normalize(std::u16string_view text);

  // One character a module, 1 for a bar and 0 for a space; no pattern for an empty text.
  // Throws BarcodeException for another character than 0 to 9.
  static std::string Encode(std::u16string_view digits);
};

}  // namespace tavix
