#include "readers/common/plain_text.h"

#include "base/function_characters.h"
#include "readers/common/scan_context.h"

namespace tavix {

std::u16string WithoutFunctionCharacters(const ScanContext& context, std::u16string_view text) {
  std::u16string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == kFnc1) {
      if (i > 0 && !context.GetOmitFnc1()) plain += kGroupSeparator;
    } else if (text[i] != kFnc2 && text[i] != kFnc3) {
      plain += text[i];
    }
  }
  return plain;
}

}  // namespace tavix
