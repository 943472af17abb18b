#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

namespace tavix {

// For tests of all symbologies.

// The lengths of the runs of equal modules in a row, as digits. The first run is one of `first`, perhaps of length 0.
inline std::string RunLengths(std::string_view modules, char first) {
  std::string lengths;
  for (char module = first; !modules.empty(); module = module == '0' ? '1' : '0') {
    const size_t length = std::min(modules.find_first_not_of(module), modules.size());
    lengths += static_cast<char>('0' + length);
    modules.remove_prefix(length);
  }
  return lengths;
}

inline int SumOfWidths(std::string_view widths) {
  int sum = 0;
  for (char width : widths) sum += width - '0';
  return sum;
}

// A text without regular patterns, the same for the same arguments.
inline std::string MakeText(size_t length, const std::string& characters, uint32_t random = 7) {
  std::string text;
  while (text.size() < length) {
    random = random * 1664525 + 1013904223;
    text += characters[(random >> 16) % characters.size()];
  }
  return text;
}

inline std::string AllBytes() {
  std::string bytes(256, '\0');
  for (int i = 0; i < 256; ++i) bytes[i] = static_cast<char>(i);
  return bytes;
}

}  // namespace tavix
