#include "encoders/common/gs1_elements.h"

#include <algorithm>

#include "base/exception.h"
#include "base/function_characters.h"
#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {

std::u16string_view Gs1IdentifierAt(std::u16string_view text) {
  if (!text.starts_with(u'(')) return {};
  const size_t end = text.substr(0, 6).find(u')');
  if (end == text.npos || end < 3) return {};
  const std::u16string_view identifier = text.substr(1, end - 1);
  return CharacterChecks::IsAllDigits(identifier) ? identifier : std::u16string_view();
}

std::u16string JoinGs1Elements(std::u16string_view text) {
  std::u16string data;
  bool needs_fnc1 = true;
  while (!text.empty()) {
    // Doubled brackets count as one. A closing bracket inside the data belongs to it.
    const size_t start = std::min(text.find_first_not_of(u'('), text.size());
    const std::u16string_view element = text.substr(start, text.find(u'(', start) - start);
    const size_t bracket = element.find(u')');
    if (start == 0 || bracket == element.npos) {
      throw BarcodeException("GS1 data: an element is an identifier in brackets and its data, not '" +
                             Utf16ToUtf8(element) + "'.");
    }
    text.remove_prefix(start + element.size());

    const std::u16string_view identifier = element.substr(0, bracket);
    const std::u16string_view value =
        element.substr(std::min(element.find_first_not_of(u')', bracket), element.size()));
    const Gs1AiEntry* entry = Gs1ApplicationIdentifiers::FindWholeIdentifier(identifier);
    if (!entry || !CharacterChecks::IsAllDigits(identifier)) {
      throw BarcodeException("GS1 data: there is no application identifier (" + Utf16ToUtf8(identifier) + ").");
    }
    const int length = static_cast<int>(value.size());
    if (length < entry->MinLength || length > entry->MaxLength) {
      std::string allowed = std::to_string(entry->MinLength);
      if (entry->MaxLength > entry->MinLength) allowed += " to " + std::to_string(entry->MaxLength);
      throw BarcodeException("GS1 data: (" + Utf16ToUtf8(identifier) + ") takes " + allowed + " characters, not '" +
                             Utf16ToUtf8(value) + "'.");
    }

    if (needs_fnc1) data += kFnc1;
    data.append(identifier).append(value);
    needs_fnc1 = entry->RequiresSeparator;
  }
  return data;
}

}  // namespace tavix
