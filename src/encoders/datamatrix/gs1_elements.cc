#include "encoders/datamatrix/gs1_elements.h"

#include <algorithm>

#include "base/exception.h"
#include "base/function_characters.h"
#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {

std::u16string JoinGs1Elements(std::u16string_view text) {
  std::u16string data;
  bool needs_fnc1 = true;
  while (true) {
    // Doubled brackets count as one. A closing bracket inside the data belongs to it.
    text.remove_prefix(std::min(text.find_first_not_of(u'('), text.size()));
    if (text.empty()) break;
    const std::u16string_view element = text.substr(0, text.find(u'('));
    text.remove_prefix(element.size());

    const std::u16string_view identifier = element.substr(0, element.find(u')'));
    std::u16string_view value = element.substr(identifier.size());
    value.remove_prefix(std::min(value.find_first_not_of(u')'), value.size()));
    const Gs1AiEntry* entry = Gs1ApplicationIdentifiers::FindWholeIdentifier(identifier);
    if (!entry || !CharacterChecks::IsAllDigits(identifier)) {
      throw BarcodeException("GS1 data: '" + Utf16ToUtf8(element) +
                             "' does not begin with an application identifier in brackets.");
    }
    const int length = static_cast<int>(value.size());
    if (length < entry->MinLength || length > entry->MaxLength) {
      throw BarcodeException("GS1 data: (" + Utf16ToUtf8(identifier) + ") takes " + std::to_string(entry->MinLength) +
                             " to " + std::to_string(entry->MaxLength) + " characters, not '" + Utf16ToUtf8(value) +
                             "'.");
    }

    if (needs_fnc1) data += kFnc1;
    data.append(identifier).append(value);
    needs_fnc1 = entry->RequiresSeparator;
  }
  return data;
}

}  // namespace tavix
