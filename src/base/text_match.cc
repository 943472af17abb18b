#include "base/text_match.h"

#include <unicode/uchar.h>
#include <unicode/ustring.h>

#include <algorithm>
#include <cstdint>

namespace tavix {

int CompareIgnoreCase(std::u16string_view a, std::u16string_view b) {
  // ICU refuses null pointers, which is what empty views may hold.
  if (a.empty() || b.empty()) return static_cast<int>(!a.empty()) - static_cast<int>(!b.empty());
  UErrorCode status = U_ZERO_ERROR;
  return u_strCaseCompare(a.data(), static_cast<int32_t>(a.size()), b.data(), static_cast<int32_t>(b.size()),
                          U_FOLD_CASE_DEFAULT, &status);
}

std::u16string FoldCase(std::u16string_view text) {
  std::u16string folded(3 * text.size(), u'\0');  // no character becomes more than three
  UErrorCode status = U_ZERO_ERROR;
  folded.resize(u_strFoldCase(folded.data(), static_cast<int32_t>(folded.size()), text.data(),
                              static_cast<int32_t>(text.size()), U_FOLD_CASE_DEFAULT, &status));
  return folded;
}

bool ContainsIgnoreCase(std::u16string_view text, std::u16string_view part) {
  auto equals = [](char16_t a, char16_t b) {
    return u_foldCase(a, U_FOLD_CASE_DEFAULT) == u_foldCase(b, U_FOLD_CASE_DEFAULT);
  };
  return std::search(text.begin(), text.end(), part.begin(), part.end(), equals) != text.end() || part.empty();
}

}  // namespace tavix
