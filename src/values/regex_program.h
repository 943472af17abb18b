#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "values/regex_pattern.h"

// A pattern as steps for a matcher.

namespace tavix {

class TextInfo;

enum class RegexOperation : uint8_t {
  Character,     // Value: the code point
  Set,           // Value: the set
  Anchor,        // Value: a RegexAnchor; Limit: the set of word characters
  Match,         // the end of the pattern
  Jump,          // goes on at Target
  Split,         // the next step, then Target; with PrefersTarget the other way round
  CaptureStart,  // Value: the group
  CaptureEnd,    // Value: the group; Limit: the group that gives up its last capture

  // For the linear matcher alone, around what may match nothing, in a loop.
  RoundStart,  // Register: how many such loops are around this one
  RoundEnd,    // a round that matched nothing is the last one: it goes on at Target

  // For the backtracking matcher alone.
  Repeat,          // the one character of the next step, Value to Limit times
  LoopStart,       // sets the count to 0
  Loop,            // leaves for Target, or goes on with a round: Value to Limit of them
  LoopRound,       // counts it
  LookStart,       // remembers the place and all choices left open
  LookEnd,         // back to that place; the choices made since are final
  AtomicEnd,       // the choices made since LookStart are final
  LookFailure,     // what must not match did
  GroupCondition,  // goes on at Target when the group Value holds nothing
  BackReference,   // Value: the group; Limit: 1 when a group that holds nothing counts as empty
};

struct RegexStep {
  RegexOperation Operation;
  bool IgnoreCase = false;
  bool RightToLeft = false;
  bool PrefersTarget = false;
  int32_t Value = 0;
  int32_t Limit = 0;
  int32_t Target = 0;
  int32_t Register = 0;  // where a loop, group or look keeps its state
};

// Where a match can begin at all, so that a search passes over the rest quickly.
enum class RegexPlaces : uint8_t { All, SearchStartAndLines, SearchStart };
struct RegexStart {
  RegexPlaces Places = RegexPlaces::All;
  std::u16string Prefix;  // of every match; none for patterns that are matched from right to left
  // The characters that a match begins with, seen in its direction.
  bool HasFirst = false;
  std::array<bool, 128> First{};
  bool FirstBeyondAscii = false;
};

struct RegexProgram {
  std::vector<RegexStep> Steps;
  std::vector<RegexCharSet> Sets;
  int32_t GroupCount = 0;
  int32_t RegisterCount = 0;
  int32_t RoundDepth = 0;  // the greatest number of rounds within each other
  bool RightToLeft = false;
  RegexStart Start;
};

// With `is_linear` for the matcher that never backtracks: ArgumentException for what it can't do.
RegexProgram CompileRegex(RegexPattern pattern, bool is_linear, const TextInfo& culture);

}  // namespace tavix
