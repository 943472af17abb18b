#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "encoders/common/generator_context.h"

namespace tavix {

// For tests: what an encoder wrote, read back from its elements.

// The element pattern for a text.
template <class Symbology>
std::string Draw(const std::u16string& text, CheckSumMode checksum = CheckSumMode::Standard) {
  GeneratorContext context;
  context.UseChecksum = checksum;
  return Symbology(context).Encode(text);
}

// Narrow elements as 1, wide ones as 3. Expects bars and spaces in turn, a bar first.
inline std::string ReadWidths(const std::string& pattern) {
  std::string widths;
  for (size_t i = 0; i < pattern.size(); ++i) {
    const bool is_wide = pattern[i] == '2' || pattern[i] == '*';
    EXPECT_EQ(pattern[i], i % 2 == 0 ? (is_wide ? '2' : '1') : (is_wide ? '*' : '0'));
    widths += is_wide ? '3' : '1';
  }
  return widths;
}

// The characters of a symbology that writes each by itself with a narrow space behind it; ? for unknown widths. The
// table has them in the order of `characters`.
inline std::u16string ReadSpacedCharacters(const std::string& pattern, std::u16string_view characters,
                                           std::span<const std::string_view> table) {
  const size_t length = table[0].size();
  const std::string widths = ReadWidths(pattern);
  std::u16string text;
  for (size_t begin = 0; begin < widths.size(); begin += length + 1) {
    const auto is_here = [&](std::string_view entry) {
      for (size_t i = 0; i < length; ++i) {
        if ((entry[i] == '1') != (widths[begin + i] == '1')) return false;
      }
      return true;
    };
    const size_t place = std::ranges::find_if(table, is_here) - table.begin();
    text += place < characters.size() ? characters[place] : u'?';
    EXPECT_EQ(widths.substr(begin + length, 1), "1");
  }
  return text;
}

}  // namespace tavix
