#include "encoders/linear/gs1_element_code128_symbology.h"

#include <algorithm>
#include <string_view>

#include "base/function_characters.h"
#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {

std::string Gs1ElementCode128Symbology::Encode(const std::u16string& text) {
  SetText(text);

  std::u16string data(1, kFnc1);
  for (std::u16string_view rest = text; !rest.empty();) {
    const size_t end = std::min(rest.find(u'(', 1), rest.size());
    const std::u16string_view element = rest.substr(0, end);
    rest.remove_prefix(end);

    const size_t bracket = element.find(u')');
    if (element[0] != u'(' || bracket == element.npos) {
      throw InvalidData("an element is an identifier in brackets and its data, not '" + Utf16ToUtf8(element) + "'");
    }
    const std::u16string_view identifier = element.substr(1, bracket - 1);
    const std::u16string_view value = element.substr(bracket + 1);
    const Gs1AiEntry* entry = Gs1ApplicationIdentifiers::FindWholeIdentifier(identifier);
    if (!entry || !CharacterChecks::IsAllDigits(identifier)) {
      throw InvalidData("unknown application identifier (" + Utf16ToUtf8(identifier) + ")");
    }
    const int length = static_cast<int>(value.size());
    if (length < entry->MinLength || length > entry->MaxLength) {
      std::string allowed = std::to_string(entry->MinLength);
      if (entry->MaxLength > entry->MinLength) allowed += " to " + std::to_string(entry->MaxLength);
      throw InvalidData("(" + Utf16ToUtf8(identifier) + ") takes " + allowed + " characters, not '" +
                        Utf16ToUtf8(value) + "'");
    }

    data.append(identifier).append(value);
    if (entry->RequiresSeparator && !rest.empty()) data += kFnc1;
  }
  return EncodeValues(data);
}

}  // namespace tavix
