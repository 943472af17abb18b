#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "values/regex_char_set.h"

// What a pattern says, before it is compiled.

namespace tavix {

// Bits of the options that a pattern is read with.
struct RegexOptions {
  static constexpr int32_t IgnoreCase = 1;
  static constexpr int32_t Multiline = 2;
  static constexpr int32_t ExplicitCapture = 4;
  static constexpr int32_t Compiled = 8;
  static constexpr int32_t Singleline = 16;
  static constexpr int32_t IgnorePatternWhitespace = 32;
  static constexpr int32_t RightToLeft = 64;
  static constexpr int32_t ECMAScript = 256;
  static constexpr int32_t CultureInvariant = 512;
  static constexpr int32_t NonBacktracking = 1024;
  static constexpr int32_t End = 2048;
};

// The groups of a pattern in the order of their numbers, which may have gaps. The first one, 0, is the whole match.
class RegexGroups {
 public:
  static constexpr int32_t kNone = -1;

  RegexGroups() = default;
  explicit RegexGroups(std::map<int32_t, std::u16string> names_by_number);

  int32_t Count() const { return static_cast<int32_t>(numbers_.size()); }
  int32_t NumberAt(int32_t index) const { return numbers_[static_cast<size_t>(index)]; }
  // Its number in decimal when the pattern gives it no name.
  const std::u16string& NameAt(int32_t index) const { return names_[static_cast<size_t>(index)]; }
  const std::vector<std::u16string>& Names() const { return names_; }

  // The place of a group, or kNone.
  int32_t FindNumber(int32_t number) const;
  int32_t FindName(std::u16string_view name) const;

 private:
  std::vector<int32_t> numbers_;
  std::vector<std::u16string> names_;
  std::map<std::u16string, int32_t, std::less<>> indices_;
};

enum class RegexAnchor : int32_t {
  TextStart,    // \A, ^
  LineStart,    // ^ with Multiline
  SearchStart,  // \G: where the search began, or the match before ended
  TextEnd,      // \z
  LastLineEnd,  // \Z, $: the end, or a line feed right before it
  LineEnd,      // $ with Multiline
  WordBoundary,
  NoWordBoundary,
};

// Groups and sets are told by their places in RegexPattern.
enum class RegexNodeKind : uint8_t {
  Character,      // Value: the code point, a small letter with IgnoreCase
  Set,            // Value: the set
  Anchor,         // Value: a RegexAnchor; Limit: the set of word characters
  BackReference,  // Value: the group; Limit: 1 when a group that holds nothing counts as empty
  Sequence,       // Children: one behind the other, also when they are matched from right to left
  Alternatives,
  Capture,         // Value: the group, or none; Limit: the group whose last capture it takes away, or none
  Loop,            // Value, Limit: how often at least and at most
  Look,            // what comes ahead, or behind with children that are matched from right to left
  Atomic,          // once matched, it is never tried another way
  GroupCondition,  // Value: the group; Children: for a group that holds something, and for one that doesn't
  TextCondition,   // Children: what is looked for, what follows when it is there, and when not
};

struct RegexNode {
  static constexpr int32_t kUnlimited = INT32_MAX;

  RegexNodeKind Kind = RegexNodeKind::Sequence;
  bool IgnoreCase = false;
  bool RightToLeft = false;
  bool IsLazy = false;
  bool IsNegative = false;
  int32_t Value = 0;
  int32_t Limit = 0;
  std::vector<RegexNode> Children;
};

struct RegexPattern {
  RegexNode Root;
  std::vector<RegexCharSet> Sets;
  RegexGroups Groups;
};

}  // namespace tavix
