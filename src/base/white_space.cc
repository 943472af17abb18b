#include "base/white_space.h"

#include <unicode/uchar.h>

namespace tavix {

bool IsWhiteSpace(char16_t character) { return u_isUWhiteSpace(character); }

std::u16string_view Trim(std::u16string_view text) {
  while (!text.empty() && IsWhiteSpace(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsWhiteSpace(text.back())) text.remove_suffix(1);
  return text;
}

}  // namespace tavix
