#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace tavix {

// Texts are UTF-16 inside the library and UTF-8 at its edge. Both ways replace what is not valid by U+FFFD.
std::u16string Utf8ToUtf16(std::string_view text);
std::string Utf16ToUtf8(std::u16string_view text);

// True when the bytes are well-formed UTF-8 (no overlong forms, no surrogates, nothing above U+10FFFF).
bool IsValidUtf8(std::string_view bytes);

// The code point that starts at `index`, which moves behind it. A lone surrogate is returned as it stands.
char32_t NextCodePoint(std::u16string_view text, size_t& index);
void AppendCodePoint(std::u16string& text, char32_t code_point);

// One character a byte, each byte value one UTF-16 unit.
std::u16string Latin1ToUtf16(std::string_view bytes);

}  // namespace tavix
