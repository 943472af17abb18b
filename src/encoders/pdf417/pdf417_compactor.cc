#include "encoders/pdf417/pdf417_compactor.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <utility>

#include "base/function_characters.h"
#include "base/large_integer.h"
#include "encoders/common/character_checks.h"
#include "symbology/pdf417_text_tables.h"

namespace tavix {
namespace {

constexpr char16_t kEscape = u'~';

std::u16string ExpandEscapes(std::u16string_view text) {
  std::u16string expanded;
  for (size_t i = 0; i < text.size();) {
    const std::u16string_view next = text.substr(i + 1, 3);
    if (text[i] != kEscape || next.empty()) {
      expanded += text[i++];
    } else if (next[0] >= u'A' && next[0] <= u'Z') {
      expanded += static_cast<char16_t>(next[0] - u'A' + 1);
      i += 2;
    } else if (next.size() == 3 && CharacterChecks::IsAllDigits(next)) {
      const int code = 100 * (next[0] - u'0') + 10 * (next[1] - u'0') + next[2] - u'0';
      // A number that is no code stands for itself.
      expanded += code < 256 ? std::u16string(1, static_cast<char16_t>(code)) : std::u16string(next);
      i += 4;
    } else if (next[0] == u'1') {
      expanded += kGroupSeparator;
      i += 2;
    } else {
      expanded += kEscape;
      i += next[0] == kEscape ? 2 : 1;
    }
  }
  return expanded;
}

// --- Text ------------------------------------------------------------------------------------------------------------

using Submode = Pdf417Submode;

// Submodes as bits of a set.
constexpr int SetOf(Submode submode) { return 1 << static_cast<int>(submode); }

// The submodes that have an ASCII character.
constexpr std::array<uint8_t, 128> kSubmodesWith = [] {
  std::array<uint8_t, 128> sets{};
  for (size_t i = 0; i < kPdf417TextTables.size(); ++i) {
    for (char16_t character : kPdf417TextTables[i]) {
      if (character < sets.size()) sets[character] |= 1 << i;
    }
  }
  return sets;
}();

struct SubmodeChange {
  Submode From;
  Submode To;
  bool IsShift;               // for a single character
  std::array<int, 2> Values;  // latches and shifts of the text tables; 0: none
};

// The first change that leads to a submode with the next characters is taken.
constexpr SubmodeChange kSubmodeChanges[] = {
    {Submode::Alpha, Submode::Lower, false, {27}},
    {Submode::Alpha, Submode::Mixed, false, {28}},
    {Submode::Alpha, Submode::Punctuation, true, {29}},
    {Submode::Alpha, Submode::Punctuation, false, {28, 25}},
    {Submode::Lower, Submode::Alpha, true, {27}},
    {Submode::Lower, Submode::Mixed, false, {28}},
    {Submode::Lower, Submode::Punctuation, true, {29}},
    {Submode::Lower, Submode::Alpha, false, {28, 28}},
    {Submode::Lower, Submode::Punctuation, false, {28, 25}},
    {Submode::Mixed, Submode::Alpha, false, {28}},
    {Submode::Mixed, Submode::Lower, false, {27}},
    {Submode::Mixed, Submode::Punctuation, true, {29}},
    {Submode::Mixed, Submode::Punctuation, false, {25}},
    {Submode::Punctuation, Submode::Alpha, false, {29}},
    {Submode::Punctuation, Submode::Lower, false, {29, 27}},
    {Submode::Punctuation, Submode::Mixed, false, {29, 28}},
};

class TextWriter {
 public:
  // Adds characters that all submodes of `set` have.
  void Write(std::u16string_view text, int set) {
    Submode submode = submode_;
    if (set != SetOf(submode_)) {
      const SubmodeChange& change =
          *std::find_if(std::begin(kSubmodeChanges), std::end(kSubmodeChanges), [&](const SubmodeChange& candidate) {
            return candidate.From == submode_ && (set & SetOf(candidate.To)) &&
                   (!candidate.IsShift || text.size() == 1);
          });
      for (int value : change.Values) {
        if (value != 0) values_.push_back(value);
      }
      submode = change.To;
      if (!change.IsShift) submode_ = submode;
    }
    const std::u16string_view table = kPdf417TextTables[static_cast<int>(submode)];
    for (char16_t character : text) values_.push_back(static_cast<int>(table.find(character)));
  }

  // Two values to a codeword.
  std::vector<int> TakeCodewords() {
    if (values_.size() % 2 != 0) values_.push_back(29);  // a change without a character behind it
    std::vector<int> codewords;
    for (size_t i = 0; i < values_.size(); i += 2) codewords.push_back(30 * values_[i] + values_[i + 1]);
    return codewords;
  }

 private:
  Submode submode_ = Submode::Alpha;
  std::vector<int> values_;
};

// Changes the submode only where a character is not in all the submodes that the characters before it share.
std::vector<int> CompactText(std::u16string_view text) {
  TextWriter writer;
  int last_set = 0;
  int set_before_last = 0;
  for (size_t i = 0; i < text.size();) {
    const int set = kSubmodesWith[text[i]];
    size_t end = i + 1;
    while (end < text.size() && (kSubmodesWith[text[end]] & set) == set) ++end;
    // Capitals inside small letters are shifted to one by one: no latch leads from Lower to Alpha directly.
    const int set_of_letters = last_set == SetOf(Submode::Punctuation) ? set_before_last : last_set;
    const bool one_by_one = set == SetOf(Submode::Alpha) && set_of_letters == SetOf(Submode::Lower);
    const size_t step = one_by_one ? 1 : end - i;
    for (; i < end; i += step) writer.Write(text.substr(i, step), set);
    set_before_last = last_set;
    last_set = set;
  }
  return writer.TakeCodewords();
}

// --- Digits ----------------------------------------------------------------------------------------------------------

std::vector<int> CompactDigits(std::u16string_view digits) {
  constexpr size_t kGroupLength = 44;
  std::vector<int> codewords = {kPdf417ToDigits};
  for (size_t i = 0; i < digits.size(); i += kGroupLength) {
    // The group as a number to the base of 900, its highest place first. A 1 in front keeps leading zeros.
    LargeInteger rest = LargeInteger::ParseDigits(u"1" + std::u16string(digits.substr(i, kGroupLength)));
    const size_t start = codewords.size();
    while (rest != 0) {
      auto [quotient, place] = LargeInteger::DivRem(rest, 900);
      codewords.insert(codewords.begin() + start, place.ToInt32());
      rest = std::move(quotient);
    }
  }
  return codewords;
}

// --- Bytes -----------------------------------------------------------------------------------------------------------

std::vector<int> CompactBytes(std::u16string_view bytes) {
  if (bytes.size() == 1) return {kPdf417ShiftToByte, bytes[0]};

  const size_t grouped = bytes.size() / 6 * 6;
  std::vector<int> codewords = {grouped == bytes.size() ? kPdf417ToByteGroups : kPdf417ToBytes};
  for (size_t i = 0; i < grouped; i += 6) {
    int64_t number = 0;
    for (char16_t byte : bytes.substr(i, 6)) number = number << 8 | byte;
    codewords.resize(codewords.size() + 5);
    for (auto codeword = codewords.rbegin(); codeword != codewords.rbegin() + 5; ++codeword) {
      *codeword = static_cast<int>(number % 900);
      number /= 900;
    }
  }
  codewords.insert(codewords.end(), bytes.begin() + grouped, bytes.end());
  return codewords;
}

}  // namespace

std::u16string Pdf417Compactor::Prepare(std::u16string_view bytes, Pdf417DataMode mode) {
  return mode == Pdf417DataMode::Byte ? std::u16string(bytes) : ExpandEscapes(bytes);
}

std::vector<int> Pdf417Compactor::Compact(std::u16string_view text, Pdf417DataMode mode) {
  const bool is_blank = text.find_first_not_of(u" \t\r\n") == std::u16string_view::npos;
  if (mode == Pdf417DataMode::Auto || mode == Pdf417DataMode::Byte || is_blank) return CompactBytes(text);
  if (CharacterChecks::IsAllDigits(text)) return CompactDigits(text);
  const bool is_text = std::ranges::all_of(
      text, [](char16_t character) { return character < kSubmodesWith.size() && kSubmodesWith[character]; });
  return is_text && mode == Pdf417DataMode::Text ? CompactText(text) : CompactBytes(text);
}

}  // namespace tavix
