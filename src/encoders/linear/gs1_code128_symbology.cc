#include "encoders/linear/gs1_code128_symbology.h"

#include <algorithm>
#include <string_view>

#include "base/digits.h"
#include "base/function_characters.h"
#include "symbology/code128_patterns.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {
namespace {

// The data of the symbol: no brackets, and kFnc1 where an element must be told from the next.
std::u16string PrepareElementString(std::u16string_view text) {
  std::u16string data;
  if (text.find(u'(') == text.npos) {
    data = text;
    std::replace(data.begin(), data.end(), kTypedFnc1, kFnc1);
  } else {
    // In bracketed text an f is a letter, unless it ends an element.
    while (!text.empty()) {
      const size_t end = std::min(text.find(u'('), text.size());
      std::u16string_view element = text.substr(0, end);
      text.remove_prefix(std::min(end + 1, text.size()));
      if (element.empty()) continue;

      const bool has_separator = element.back() == kTypedFnc1;
      if (has_separator) element.remove_suffix(1);
      data += element;
      const Gs1AiEntry* entry = Gs1ApplicationIdentifiers::FindWholeIdentifier(element.substr(0, element.find(u')')));
      if (has_separator || (!text.empty() && (!entry || entry->RequiresSeparator))) data += kFnc1;
    }
  }
  std::erase(data, u')');
  // The symbol begins with FNC1 anyway.
  if (data.starts_with(kFnc1)) data.erase(0, 1);
  return data;
}

std::u16string ToSymbolValues(std::u16string_view data) {
  std::u16string values = {kCode128StartC, kCode128Fnc1};
  int set = kCode128ToSetC;
  auto append = [&](int new_set, int value) {
    if (set != new_set) values += static_cast<char16_t>(new_set);
    set = new_set;
    values += static_cast<char16_t>(value);
  };

  const bool is_numeric = std::all_of(data.begin(), data.end(), [](char16_t c) { return IsDigit(c) || c == kFnc1; });
  while (!data.empty()) {
    const char16_t character = data[0];
    const size_t digits =
        std::find_if_not(data.begin(), data.begin() + std::min<size_t>(data.size(), 4), IsDigit) - data.begin();
    // Among other characters a switch to set C pays for four digits, unless the text ends with them.
    const bool uses_pairs = set == kCode128ToSetC || is_numeric || (digits == 4 && data.size() > 4);
    if (digits >= 2 && uses_pairs) {
      append(kCode128ToSetC, 10 * (character - u'0') + data[1] - u'0');
      data.remove_prefix(2);
      continue;
    }
    if (character == kFnc1) {
      values += kCode128Fnc1;
    } else if (character < 31 || is_numeric || (set == kCode128ToSetA && character > 32 && character < 96)) {
      append(kCode128ToSetA, Code128ValueInSetA(character));
    } else if (character > 31 && character < 127) {
      append(kCode128ToSetB, Code128ValueInSetB(character));
    }
    data.remove_prefix(1);
  }
  return values;
}

}  // namespace

std::string Gs1Code128Symbology::Encode(const std::u16string& text) {
  return ToPattern(ToSymbolValues(PrepareElementString(text)));
}

}  // namespace tavix
