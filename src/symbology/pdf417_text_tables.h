#pragma once

#include <array>
#include <string_view>

namespace tavix {

// What the codewords of PDF417 and MicroPDF417 mean. Those below 900 are data, read as text, digits or bytes; the
// others have a role of their own.
inline constexpr int kPdf417ToText = 900;       // how the data begins; also fills unused room
inline constexpr int kPdf417ToBytes = 901;      // six bytes in five codewords, the last ones one in each
inline constexpr int kPdf417ToDigits = 902;     // up to 44 digits in 15 codewords
inline constexpr int kPdf417ShiftToByte = 913;  // the next codeword is one byte
inline constexpr int kPdf417EndOfMacroBlock = 922;
inline constexpr int kPdf417MacroField = 923;  // the next codeword tells which
inline constexpr int kPdf417MacroSegmentCount = 1;
inline constexpr int kPdf417ToByteGroups = 924;  // six bytes in five codewords throughout
inline constexpr int kPdf417OwnCharset = 925;    // number - 810900 of the character set that follows
inline constexpr int kPdf417LargeCharset = 926;  // number / 900 - 1 and number % 900 of it
inline constexpr int kPdf417Charset = 927;       // number of it, up to 899
inline constexpr int kPdf417MacroBlock = 928;    // which part of which series of symbols this is

// As text a codeword is two values, 30 * first + second, and what a value stands for depends on the submode. Text
// begins in Alpha.
enum class Pdf417Submode { Alpha, Lower, Mixed, Punctuation };

// Some values stand for a change of the submode: for good (latch), or for one character (shift).
inline constexpr char16_t kPdf417LatchToLower = u'\uFFF0';
inline constexpr char16_t kPdf417LatchToMixed = u'\uFFF1';
inline constexpr char16_t kPdf417ShiftToPunctuation = u'\uFFF2';
inline constexpr char16_t kPdf417ShiftToAlpha = u'\uFFF3';
inline constexpr char16_t kPdf417LatchToAlpha = u'\uFFF4';
inline constexpr char16_t kPdf417LatchToPunctuation = u'\uFFF5';

// The characters and changes of the values 0 to 29, by submode.
inline constexpr std::array<std::u16string_view, 4> kPdf417TextTables = {
    u"ABCDEFGHIJKLMNOPQRSTUVWXYZ \uFFF0\uFFF1\uFFF2",
    u"abcdefghijklmnopqrstuvwxyz \uFFF3\uFFF1\uFFF2",
    u"0123456789&\r\t,:#-.$/+%*=^\uFFF5 \uFFF0\uFFF4\uFFF2",
    u";<>@[\\]_`~!\r\t,:\n-.$/\"|*()?{}'\uFFF4",
};

}  // namespace tavix
