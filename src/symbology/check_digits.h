#pragma once

#include <string>
#include <string_view>

namespace tavix {

// Check digits and check characters, computed over the data without them. Encoders append the result, readers compare
// it with what the symbol carries. A blank text has no check digit: the result is empty.

// ---- Numbers. Another character than 0 to 9 raises FormatException. ----

// EAN, UPC, GS1 Databar and all GS1 keys: weights 3, 1, 3 ... from the right, modulo 10.
std::u16string Gs1Mod10CheckDigit(std::u16string_view digits);
// The 2 of 5 family has the rule of GS1.
inline std::u16string TwoOfFiveCheckDigit(std::u16string_view digits) { return Gs1Mod10CheckDigit(digits); }
// Identcode and Leitcode: weights 4, 9, 4 ... from the left, modulo 10.
std::u16string DeutschePostCheckDigit(std::u16string_view digits);
// Optical product code: weights 2, 1, 2 ... from the left, digit sums of the products, modulo 10.
std::u16string OpcCheckDigit(std::u16string_view digits);
// MSI: every second digit from the right doubled, digit sums, modulo 10.
std::u16string MsiCheckDigit(std::u16string_view digits);
// German pharmacy number: modulo 11, weights 1 to 7 for seven digits, from 2 on for the older six. "10" means that the
// number is not issued.
std::u16string PznCheckDigit(std::u16string_view digits);
// International parcel number: the first eight digits, modulo 11. Fewer than eight raise FormatException.
std::u16string SwissPostParcelCheckDigit(std::u16string_view digits);

// ---- Texts. ----

// Vehicle number: the character for its ninth place. Only 17 characters have one.
std::u16string VinCheckDigit(std::u16string_view text);
// Digits and "-". C, from ten characters on followed by K.
std::u16string Code11CheckDigit(std::u16string_view text);
// The 43 characters of Code 39, for full ASCII those that are drawn, shift pairs included; modulo 43. Another character
// raises FormatException.
std::u16string Code39CheckDigit(std::u16string_view text);
// What older encoders put into full ASCII symbols: the text itself summed, small letters as capitals, other characters
// left out. For reading only.
std::u16string Code39ExtendedCheckDigit(std::u16string_view text);
// Royal Mail 4-state: row and column sums of the 36 characters 0-9, A-Z; others are left out.
std::u16string TableSumCheckDigit(std::u16string_view text);

// ---- Symbol values: the code of each character is the value of one symbol character, and so in the result. ----

// The start character comes first. One value, 0 to 102.
std::u16string Code128CheckDigit(std::u16string_view values);
// Values 0 to 46 of Code 93, plain and full ASCII, the shift characters being 43 to 46. C and K.
std::u16string Code93CheckDigit(std::u16string_view values);
// The mode character comes first, pads are included. C1 and C2, 0 to 106.
std::u16string Code16KCheckDigit(std::u16string_view values);

}  // namespace tavix
