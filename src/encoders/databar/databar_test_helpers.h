#pragma once

#include <algorithm>
#include <string>

namespace tavix {

// The widths of a row of modules, a space first, as digits.
inline std::string ReadWidths(const std::string& modules) {
  std::string widths;
  char module = '0';
  for (size_t i = 0; i < modules.size(); module = module == '0' ? '1' : '0') {
    const size_t end = std::min(modules.find_first_not_of(module, i), modules.size());
    widths += static_cast<char>('0' + end - i);
    i = end;
  }
  return widths;
}

}  // namespace tavix
