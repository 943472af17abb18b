#pragma once

#include <string>

// Failures of dates and time spans begin with a key, by which callers find a text in their own language; what belongs
// to it follows behind commas.

namespace tavix {

inline std::string KeyWithParameter(const std::string& key, const char* parameter) {
  return key + " Arg_ParamName_Name, " + parameter;
}

}  // namespace tavix
