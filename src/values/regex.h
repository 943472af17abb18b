#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "values/regex_match.h"
#include "values/regex_program.h"
#include "values/time_span.h"

namespace tavix {

class CultureInfo;

// A pattern, ready to search texts. It never changes.
class Regex : public std::enable_shared_from_this<Regex> {
 public:
  static constexpr TimeSpan NoTimeout{-TimeSpan::TicksPerMillisecond};
  static constexpr int32_t kAll = -1;
  // None for the end of the text where searches of this pattern begin.
  using Start = std::optional<int32_t>;

  // ArgumentException for what is no pattern, and for options and time-outs out of range. Letter case follows the
  // thread's culture, with CultureInvariant none.
  static std::shared_ptr<Regex> Create(std::u16string_view pattern, int32_t options = 0, TimeSpan timeout = NoTimeout);
  static std::shared_ptr<CultureInfo> CultureOf(int32_t options);

  const std::u16string& Pattern() const { return pattern_; }
  int32_t Options() const { return options_; }
  TimeSpan MatchTimeout() const { return timeout_; }
  bool RightToLeft() const { return options_ & RegexOptions::RightToLeft; }
  const RegexGroups& Groups() const { return groups_; }
  const RegexProgram& Program() const { return program_; }
  const TextInfo& LetterCase() const { return *letter_case_; }

  // Searches throw ArgumentOutOfRangeException for a start outside the text, and Exception at the time-out, which
  // counts for the whole call. A search that finds nothing gives a match without success.
  bool IsMatch(std::u16string text, Start start = {}) const;
  std::shared_ptr<Match> FindMatch(std::u16string text, Start start = {}) const;
  // As if the text had nothing around these `length` units.
  std::shared_ptr<Match> FindMatch(std::u16string text, int32_t begin, int32_t length) const;
  std::shared_ptr<MatchCollection> FindMatches(std::u16string text, Start start = {}) const;

  // `count` is the greatest number of matches to replace, or kAll.
  std::u16string Replace(std::u16string text, std::u16string_view replacement, int32_t count = kAll,
                         Start start = {}) const;
  std::u16string Replace(std::u16string text, const MatchEvaluator& evaluator, int32_t count = kAll,
                         Start start = {}) const;

  // The pieces between the matches, and between two pieces what the groups of their match hold. `count` is the greatest
  // number of pieces, or 0.
  std::vector<std::u16string> Split(std::u16string text, int32_t count = 0, Start start = {}) const;

  // The pattern that matches this text.
  static std::u16string Escape(std::u16string_view text);

 private:
  Regex(std::u16string_view pattern, int32_t options, TimeSpan timeout);

  int32_t FirstPosition(const RegexInput& input, Start start) const;

  // Appends what takes the place of a match.
  using Replacer = std::function<void(const Match& match, std::u16string& result)>;
  std::u16string ReplaceMatches(std::u16string text, int32_t count, Start start, const Replacer& replacer) const;

  std::u16string pattern_;
  int32_t options_;
  TimeSpan timeout_;
  std::shared_ptr<TextInfo> letter_case_;
  RegexGroups groups_;
  RegexProgram program_;
};

}  // namespace tavix
