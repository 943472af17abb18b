#pragma once

#include <string>

namespace tavix {

// The locale that the environment names for a category of settings such as "LC_TIME", in the form "de-DE". Empty when
// there is none.
std::string UserLocale(const char* category);

}  // namespace tavix
