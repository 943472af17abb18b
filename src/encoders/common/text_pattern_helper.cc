#include "encoders/common/text_pattern_helper.h"

#include "symbology/ean_patterns.h"

namespace tavix {
namespace TextPatternHelper {

std::u16string FilterCharacters(std::u16string_view text, std::u16string_view allowed) {
  std::u16string kept;
  for (char16_t character : text) {
    if (allowed.find(character) != allowed.npos) kept += character;
  }
  return kept;
}

std::u16string FilterCharactersOrEmpty(std::u16string_view text, std::u16string_view allowed, size_t width,
                                       bool pad_left) {
  std::u16string kept = FilterCharacters(text, allowed);
  if (kept.size() < width && pad_left) kept.insert(0, width - kept.size(), u'0');
  kept.resize(width, u'0');
  return kept;
}

std::string WidthsToModules(std::string_view widths, bool bar_first) {
  std::string modules;
  char module = bar_first ? '1' : '0';
  for (char width : widths) {
    modules.append(width - '0', module);
    module = module == '1' ? '0' : '1';
  }
  return modules;
}

std::string WideNarrowToElements(std::string_view widths) {
  std::string elements;
  for (size_t i = 0; i < widths.size(); ++i) {
    const bool wide = widths[i] != '1';
    elements += i % 2 == 0 ? (wide ? '2' : '1') : (wide ? '*' : '0');
  }
  return elements;
}

std::string EanDigitModules(int digit, char set) {
  return WidthsToModules(set == 'B' ? kEanReversedWidths[digit] : kEanWidths[digit], /*bar_first=*/set == 'C');
}

}  // namespace TextPatternHelper
}  // namespace tavix
