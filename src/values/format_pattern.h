#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tavix {

// One letter of a pattern and how often it stands there, or a text that stands for itself.
struct PatternPart {
  char16_t Letter = 0;  // 0: a text
  int Count = 0;
  std::u16string Text;
};

// Takes the patterns of dates and time spans apart:
//   pattern = { run | "%" letter | "'" text "'" | '"' text '"' | "\" character | character }
// A run is one of `letters` repeated. "%" makes a letter a run of its own, and lets a pattern consist of one letter.
// Inside quotes a backslash takes the next character as it is. Other characters stand for themselves; with `strict`
// they must be quoted. FormatException for what does not fit.
std::vector<PatternPart> SplitPattern(std::u16string_view pattern, std::u16string_view letters, bool strict = false);

}  // namespace tavix
