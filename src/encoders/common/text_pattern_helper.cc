#include "encoders/common/text_pattern_helper.h"

#include "symbology/ean_patterns.h"

namespace tavix {
namespace TextPatternHelper {

std::u16string ToCapitals(std::u16string_view text) {
  std::u16string capitals(text);
  for (char16_t& character : capitals) {
    if (character >= u'a' && character <= u'z') character -= u'a' - u'A';
  }
  return capitals;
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
