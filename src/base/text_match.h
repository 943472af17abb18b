#pragma once

#include <string>
#include <string_view>

namespace tavix {

// Names compared without regard to letter case, the same way in every language.
int CompareIgnoreCase(std::u16string_view a, std::u16string_view b);  // below 0, 0 or above 0
// The same text for all names that are equal in this way: a key for hash tables.
std::u16string FoldCase(std::u16string_view text);
bool ContainsIgnoreCase(std::u16string_view text, std::u16string_view part);

// Orders the keys of a map, and finds them by views.
struct IgnoreCaseLess {
  using is_transparent = void;
  bool operator()(std::u16string_view a, std::u16string_view b) const { return CompareIgnoreCase(a, b) < 0; }
};

}  // namespace tavix
