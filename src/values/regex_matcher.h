#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "values/regex_text.h"

namespace tavix {

// Finds matches of one program in one text. The program, the text and the timer must outlive it.
class RegexMatcher {
 public:
  virtual ~RegexMatcher() = default;

  // Looks for the first match from `position` on, in the direction of the pattern. `search_start` is where \G holds.
  virtual bool Find(int32_t position, int32_t search_start) = 0;

  // What the last search found, when it did.
  std::vector<RegexCapture> Groups;
};

// Tries one way after another. It takes all patterns; some of them need more time than anybody has.
std::unique_ptr<RegexMatcher> MakeBacktrackingMatcher(const RegexProgram& program, const RegexText& text,
                                                      RegexTimer& timer);

// Follows all ways at once, so that its time grows with the length of the text and no faster. For programs that were
// compiled for it.
std::unique_ptr<RegexMatcher> MakeLinearMatcher(const RegexProgram& program, const RegexText& text, RegexTimer& timer);

}  // namespace tavix
