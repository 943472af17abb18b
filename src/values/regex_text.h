#pragma once

#include <chrono>
#include <cstdint>
#include <string_view>

#include "values/regex_program.h"
#include "values/time_span.h"

namespace tavix {

class TextInfo;

// Ends a search at its time-out. Matchers tell it of all work they do, also of work that gets them nowhere.
class RegexTimer {
 public:
  // A time-out below 0 is none.
  explicit RegexTimer(TimeSpan timeout);

  // Exception when the time is up.
  void Work(int64_t steps) {
    steps_left_ -= steps;
    if (steps_left_ < 0) LookAtClock();
  }

 private:
  void LookAtClock();

  static constexpr int64_t kStepsBetweenLooks = 10'000;

  TimeSpan timeout_;
  std::chrono::steady_clock::time_point end_;
  int64_t steps_left_ = kStepsBetweenLooks;
};

// A piece of the text, which a group holds.
struct RegexCapture {
  int32_t Start = -1;  // -1 for none
  int32_t End = -1;
};

// A text as the matchers see it: a row of characters, of which those above U+FFFF take two places.
class RegexText {
 public:
  RegexText(std::u16string_view text, const RegexProgram& program, const TextInfo& culture)
      : text_(text), program_(program), culture_(culture) {}

  int32_t Length() const { return static_cast<int32_t>(text_.size()); }

  // The next character in either direction, which `position` passes; there must be one.
  char32_t Read(int32_t& position, bool right_to_left) const {
    char32_t c;
    if (!right_to_left) {
      c = text_[static_cast<size_t>(position++)];
      if (IsLead(c) && position < Length() && IsTrail(text_[static_cast<size_t>(position)])) {
        c = Joined(c, text_[static_cast<size_t>(position++)]);
      }
    } else {
      c = text_[static_cast<size_t>(--position)];
      if (IsTrail(c) && position > 0 && IsLead(text_[static_cast<size_t>(position) - 1])) {
        c = Joined(text_[static_cast<size_t>(--position)], c);
      }
    }
    return c;
  }

  bool AtEnd(int32_t position, bool right_to_left) const { return position == (right_to_left ? 0 : Length()); }

  // Passes a character when the step, a Character or Set, accepts it.
  bool Accept(const RegexStep& step, int32_t& position) const {
    if (AtEnd(position, step.RightToLeft)) return false;
    int32_t next = position;
    char32_t c = Read(next, step.RightToLeft);
    if (step.Operation == RegexOperation::Set) {
      if (!program_.Sets[static_cast<size_t>(step.Value)].Contains(c)) return false;
    } else {
      if (step.IgnoreCase) c = Small(c);
      if (c != static_cast<char32_t>(step.Value)) return false;
    }
    position = next;
    return true;
  }

  // Passes the text that a group holds.
  bool AcceptAgain(const RegexStep& step, RegexCapture capture, int32_t& position) const;

  bool IsAt(const RegexStep& anchor, int32_t position, int32_t search_start) const;

  // The next place, from `position` on in the direction of the pattern, where a match may begin; -1 for none. `first`
  // is the place that was tried first.
  int32_t NextStart(int32_t position, int32_t first) const;

 private:
  static bool IsLead(char32_t c) { return (c & ~0x3FFu) == 0xD800; }
  static bool IsTrail(char32_t c) { return (c & ~0x3FFu) == 0xDC00; }
  static char32_t Joined(char32_t lead, char32_t trail) { return 0x10000 + ((lead - 0xD800) << 10) + (trail - 0xDC00); }
  char32_t Small(char32_t c) const;
  bool MayBeginWith(char16_t unit) const {
    return unit < 128 ? program_.Start.First[unit] : program_.Start.FirstBeyondAscii;
  }

  std::u16string_view text_;
  const RegexProgram& program_;
  const TextInfo& culture_;
};

}  // namespace tavix
