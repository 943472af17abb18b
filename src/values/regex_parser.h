#pragma once

#include <string>
#include <string_view>

#include "values/regex_pattern.h"

namespace tavix {

class TextInfo;

// Reads the pattern language, which include/tavix/regex.h describes. ArgumentException, with the place of the fault,
// for what is no pattern and for what the language does not offer.
RegexPattern ParseRegex(std::u16string_view pattern, int32_t options, const TextInfo& culture);

// Replaces the escapes of single characters in a text; ArgumentException for any other escape.
std::u16string UnescapeRegex(std::u16string_view text);

}  // namespace tavix
