#include "encoders/linear/code128_symbology.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "base/digits.h"
#include "base/function_characters.h"
#include "encoders/common/character_checks.h"
#include "encoders/common/text_pattern_helper.h"
#include "symbology/check_digits.h"
#include "symbology/code128_patterns.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {
namespace {

using CharacterChecks::IsAllDigits;

// GS1 data may be typed like f019501234567890310ABCf2112. A serial number may begin like that as well, so a text is
// taken for GS1 data only when it is one throughout and begins with an element that proves itself by a check digit, or
// that is at least plausible and followed by another element.

// For each place of the text where a valid element begins, such that only valid elements follow: the place behind its
// data. 0 elsewhere.
std::vector<size_t> FindElementEnds(std::u16string_view text) {
  std::vector<size_t> ends(text.size() + 1);
  for (size_t start = text.size(); start-- > 0;) {
    const Gs1AiEntry* entry = Gs1ApplicationIdentifiers::FindIdentifier(text.substr(start));
    if (!entry) continue;
    size_t data = start + entry->IdentifierLength();
    size_t first_end = data + static_cast<size_t>(entry->MinLength);
    if (first_end > text.size() || !IsAllDigits(text.substr(start, data - start))) continue;
    if (!entry->RequiresSeparator) {
      bool is_last = first_end == text.size();
      if (IsAllDigits(text.substr(data, first_end - data)) && (is_last || ends[first_end] > 0)) ends[start] = first_end;
      continue;
    }
    size_t last_end = std::min(data + static_cast<size_t>(entry->MaxLength), text.size());
    for (size_t end = first_end; end <= last_end; ++end) {
      if (end == text.size() || (text[end] == kTypedFnc1 && ends[end + 1] > 0)) {
        ends[start] = end;
        break;
      }
    }
  }
  return ends;
}

bool ProvesGs1(std::u16string_view identifier, std::u16string_view data, bool is_only_element) {
  static constexpr std::u16string_view kNumbers[] = {u"00",  u"01",  u"02",  u"410", u"411",
                                                     u"412", u"413", u"414", u"415"};
  static constexpr std::u16string_view kDates[] = {u"11", u"12", u"13", u"15", u"17"};
  auto is_one_of = [&](const auto& identifiers) {
    return std::find(std::begin(identifiers), std::end(identifiers), identifier) != std::end(identifiers);
  };
  if (is_one_of(kNumbers)) return Gs1Mod10CheckDigit(data.substr(0, data.size() - 1)) == data.substr(data.size() - 1);
  if (is_only_element) return false;
  if (is_one_of(kDates)) return Gs1ApplicationIdentifiers::IsDate(data);
  return identifier == u"420" && (data.size() == 5 || data.size() == 9) && IsAllDigits(data);  // ZIP code
}

// The text with kFnc1 for typed function characters, when it is GS1 data; else as it is.
std::u16string ReplaceTypedFnc1(const std::u16string& text) {
  if (text.size() < 2 || text[0] != kTypedFnc1 || !IsDigit(text[1])) return text;
  std::u16string_view elements = std::u16string_view(text).substr(1);
  const Gs1AiEntry* first = Gs1ApplicationIdentifiers::FindIdentifier(elements);
  if (!first) return text;
  std::vector<size_t> ends = FindElementEnds(elements);
  if (ends[0] == 0) return text;
  size_t identifier_length = first->IdentifierLength();
  if (!ProvesGs1(elements.substr(0, identifier_length), elements.substr(identifier_length, ends[0] - identifier_length),
                 ends[0] == elements.size())) {
    return text;
  }

  std::u16string result = text;
  result[0] = kFnc1;
  for (size_t end = ends[0]; end < elements.size(); end = ends[end]) {
    if (elements[end] == kTypedFnc1) result[1 + end++] = kFnc1;
  }
  return result;
}

// Writes symbol values, switching between the code sets as the characters ask for it.
class ValueWriter {
 public:
  explicit ValueWriter(CodeSet start) : set_(start) {
    Append(start == CodeSet::A ? kCode128StartA : start == CodeSet::B ? kCode128StartB : kCode128StartC);
  }

  void Write(std::u16string_view text) {
    for (size_t i = 0; i < text.size();) i += set_ == CodeSet::C ? WriteInSetC(text, i) : WriteInSetAOrB(text, i);
  }

  std::u16string& Values() { return values_; }

 private:
  // The set that has the character: the current one if it can, else B rather than A.
  CodeSet SetFor(char16_t character) const {
    if (character != kFnc1) {
      char16_t code = character & 127;
      if (code < 32) return CodeSet::A;
      if (code >= 96) return CodeSet::B;
    }
    return set_ == CodeSet::A ? CodeSet::A : CodeSet::B;
  }

  void Append(int value) { values_ += static_cast<char16_t>(value); }

  void SwitchTo(CodeSet set) {
    if (set == set_) return;
    Append(set == CodeSet::A ? kCode128ToSetA : set == CodeSet::B ? kCode128ToSetB : kCode128ToSetC);
    set_ = set;
  }

  // Both return how many characters of the text they have written.
  size_t WriteInSetC(std::u16string_view text, size_t i) {
    bool has_next = i + 1 < text.size();
    if (has_next && IsDigit(text[i]) && IsDigit(text[i + 1])) {
      Append(10 * (text[i] - u'0') + text[i + 1] - u'0');
      return 2;
    }
    if (text[i] == kFnc1) {
      Append(kCode128Fnc1);
      if (has_next) SwitchTo(SetFor(text[i + 1]));
      return 1;
    }
    // A single digit goes to the set of the character behind it.
    SwitchTo(SetFor(IsDigit(text[i]) && has_next ? text[i + 1] : text[i]));
    return 0;
  }

  size_t WriteInSetAOrB(std::u16string_view text, size_t i) {
    std::u16string_view next = text.substr(i, 4);
    if (next.size() == 4 && IsAllDigits(next)) {
      SwitchTo(CodeSet::C);
      return 0;
    }
    char16_t character = text[i];
    if (character == kFnc1) {
      Append(kCode128Fnc1);
      return 1;
    }
    SwitchTo(SetFor(character));
    bool in_set_a = set_ == CodeSet::A;
    if (character >= 128) {
      Append(in_set_a ? kCode128ToSetA : kCode128ToSetB);  // FNC4: 128 more than the character behind it
      character &= 127;
    }
    Append(in_set_a ? Code128ValueInSetA(character) : Code128ValueInSetB(character));
    return 1;
  }

  CodeSet set_;
  std::u16string values_;
};

CodeSet ChooseStartSet(std::u16string_view text, Code128SetMode mode) {
  switch (mode) {
    case Code128SetMode::A:
      return CodeSet::A;
    case Code128SetMode::B:
      return CodeSet::B;
    case Code128SetMode::C:
      return CodeSet::C;
    default:
      break;
  }
  // Two digits alone or four at the start are shorter in set C.
  std::u16string start;
  for (size_t i = 0; i < text.size() && start.size() < 4; ++i) {
    if (text[i] != kFnc1) start += text[i];
  }
  if ((start.size() == 2 || start.size() == 4) && IsAllDigits(start)) return CodeSet::C;
  return !start.empty() && start[0] < 32 ? CodeSet::A : CodeSet::B;
}

}  // namespace

std::string Code128Symbology::Encode(const std::u16string& text) {
  std::u16string marked = ReplaceTypedFnc1(RequireCharactersUpTo(text, 255));
  std::u16string shown = marked;
  std::erase(shown, kFnc1);
  SetText(std::move(shown));
  return EncodeValues(marked);
}

std::string Code128Symbology::EncodeValues(const std::u16string& text) {
  ValueWriter writer(ChooseStartSet(text, Context().Code128SetMode));
  writer.Write(text);
  return ToPattern(std::move(writer.Values()));
}

std::string Code128Symbology::ToPattern(std::u16string values) {
  SetCheckText(Code128CheckDigit(values));
  values += GetCheckText();

  std::string pattern;
  pattern.reserve(11 * values.size() + 13);
  for (char16_t value : values) pattern += TextPatternHelper::WidthsToModules(kCode128Widths[value]);
  return pattern + TextPatternHelper::WidthsToModules(kCode128StopWidths);
}

}  // namespace tavix
