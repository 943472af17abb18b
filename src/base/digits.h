#pragma once

namespace tavix {

// The digits 0 to 9 alone, whatever else a script writes as a digit: what barcodes count with.
constexpr bool IsDigit(char16_t character) { return character >= u'0' && character <= u'9'; }
constexpr bool IsAsciiLetter(char16_t character) { return (character | 32) >= u'a' && (character | 32) <= u'z'; }

}  // namespace tavix
