#pragma once

#include "values/regex_program.h"

namespace tavix {

// Finds out what every match of a pattern begins with.
RegexStart FindRegexStart(const RegexPattern& pattern, const TextInfo& culture);

}  // namespace tavix
