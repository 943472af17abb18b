#pragma once

namespace tavix {

// Characters that stand for others in fonts which lack them. Both return 0 for a character without one.

// A sign that looks the same: bullets that Windows texts keep in a private area, spaces of all widths.
char32_t GetSimilarCharacter(char32_t code_point);

// Symbol fonts keep their signs by the bytes that letters have in Windows texts, most of them in a private area from
// U+F000 on. Gives the byte of a letter, also when the text names the private area itself.
char32_t GetSymbolCode(char32_t code_point);

}  // namespace tavix
