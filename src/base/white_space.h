#pragma once

#include <string_view>

namespace tavix {

// Space of any script, line ends included.
bool IsWhiteSpace(char16_t character);

// The text without the space around it.
std::u16string_view Trim(std::u16string_view text);

}  // namespace tavix
