/*
 * Turns time spans into text and back. Writing splits off the sign, breaks the magnitude into
 * clock parts and follows a one-letter format or a longer pattern. Reading cuts the text into
 * numbers and separators; the separators alone pick a form from a table, and the form gives each
 * number its unit. Both directions compute in unsigned 64 bits and treat the sign apart, because
 * the least span has no positive counterpart in a signed value.
 */
#include <algorithm>
#include <limits>
#include <vector>

#include "base/digits.h"
#include "base/exception.h"
#include "base/utf.h"
#include "base/white_space.h"
#include "values/format_pattern.h"
#include "values/number_format.h"
#include "values/time_span.h"

// Time spans as texts, and back.

namespace tavix {
namespace {

// Fills with zeros on the left but never cuts: at width 2, 7 gives "07" and 123 stays "123". The
// min keeps the unsigned subtraction from wrapping for such longer numbers.
std::u16string Padded(uint64_t value, size_t width) {
  std::string digits = std::to_string(value);
  return Latin1ToUtf16(std::string(width - std::min(width, digits.size()), '0') + digits);
}

// What a clock shows of a span without its sign. Without it the least span is too long for a TimeSpan.
struct ClockParts {
  uint64_t Days, Hours, Minutes, Seconds, Fraction;

  explicit ClockParts(uint64_t ticks)
      : Days(ticks / TimeSpan::TicksPerDay),
        Hours(ticks / TimeSpan::TicksPerHour % 24),
        Minutes(ticks / TimeSpan::TicksPerMinute % 60),
        Seconds(ticks / TimeSpan::TicksPerSecond % 60),
        Fraction(ticks % TimeSpan::TicksPerSecond) {}
};

std::u16string WithoutTrailingZeros(std::u16string digits) {
  // For zeros only, the search yields npos, and npos + 1 wraps to 0, so the whole text goes.
  digits.erase(digits.find_last_not_of(u'0') + 1);
  return digits;
}

std::u16string CustomText(const ClockParts& clock, std::u16string_view pattern) {
  std::u16string text;
  for (const PatternPart& part : SplitPattern(pattern, u"dhmsfF", true)) {
    size_t count = static_cast<size_t>(part.Count);
    size_t most = part.Letter == u'd' ? 8 : part.Letter == u'f' || part.Letter == u'F' ? 7 : 2;
    if (count > most) throw FormatException("Format_InvalidString");
    switch (part.Letter) {
      case 0:
        text += part.Text;
        break;
      case u'd':
        text += Padded(clock.Days, count);
        break;
      case u'h':
        text += Padded(clock.Hours, count);
        break;
      case u'm':
        text += Padded(clock.Minutes, count);
        break;
      case u's':
        text += Padded(clock.Seconds, count);
        break;
      case u'f':
        // Padded to seven digits before the cut, so that leading zeros count: 500000 ticks are
        // "0500000", and "ff" gives "05". Later digits are dropped, not rounded.
        text += Padded(clock.Fraction, 7).substr(0, count);
        break;
      default:
        text += WithoutTrailingZeros(Padded(clock.Fraction, 7).substr(0, count));
    }
  }
  return text;
}

// ---- Reading

// The numbers of a text and what stands between them.
struct NumberList {
  std::vector<std::u16string_view> Numbers;
  std::u16string Separators;  // one character each
};

// True only for one to five runs of digits with a single separator between neighbours; empty text
// and a trailing separator fail. "1.02:03:04.5" gives five numbers and the separators ".::.".
bool SplitNumbers(std::u16string_view text, const NumberFormat& numbers, NumberList& list) {
  for (size_t i = 0;;) {
    size_t start = i;
    while (i < text.size() && IsDigit(text[i])) ++i;
    if (i == start || list.Numbers.size() == 5) return false;
    list.Numbers.push_back(text.substr(start, i - start));
    if (i == text.size()) return true;
    // Tested before the culture's separator, so where that is a point too, it is noted as a point
    // and not as a comma.
    if (text[i] == u':' || text[i] == u'.') {
      list.Separators += text[i++];
    } else if (!numbers.DecimalSeparator.empty() && text.substr(i).starts_with(numbers.DecimalSeparator)) {
      list.Separators += u',';
      i += numbers.DecimalSeparator.size();
    } else {
      return false;
    }
  }
}

// The forms of a span by their separators, and which part each number is: days, hours, minutes, seconds, fraction.
// A comma stands for the culture's decimal separator, where that is not the point.
struct SpanForm {
  std::u16string_view Separators, Parts;
};
// The place of a point tells days from fractions: "1.2:3:4" has ".::" and starts with days,
// "1:2:3.4" has "::." and ends with a fraction. Parts is one longer than Separators, so Parse can
// index it by number.
constexpr SpanForm kForms[] = {
    {u"", u"d"},         {u":", u"hm"},       {u"::", u"hms"},     {u".:", u"dhm"},
    {u".::", u"dhms"},   {u":::", u"dhms"},   {u"::.", u"hmsf"},   {u"::,", u"hmsf"},
    {u".::.", u"dhmsf"}, {u".::,", u"dhmsf"}, {u":::.", u"dhmsf"}, {u":::,", u"dhmsf"},
};

[[noreturn]] void RefuseAsTooLarge(std::u16string_view text) {
  throw OverflowException("Overflow_TimeSpanElementTooLarge, " + Utf16ToUtf8(text));
}

uint64_t Limited(std::u16string_view digits, uint64_t most, std::u16string_view text) {
  uint64_t value = 0;
  for (char16_t digit : digits) {
    value = value * 10 + static_cast<uint64_t>(digit - u'0');
    // Checked after each digit, so that value cannot overflow however many digits follow.
    if (value > most) RefuseAsTooLarge(text);
  }
  return value;
}

// Seven digits of a second. More are rounded when the first is a zero, and refused otherwise.
uint64_t Fraction(std::u16string_view digits, std::u16string_view text) {
  if (digits.size() > 7 && digits[0] != u'0') RefuseAsTooLarge(text);
  uint64_t value = 0;
  // Missing digits count as zeros: "5" becomes 5000000. In "00000015" the first seven digits give
  // 1, and the eighth, a 5, rounds that up to 2.
  for (size_t i = 0; i < 7; ++i) value = value * 10 + (i < digits.size() ? static_cast<uint64_t>(digits[i] - u'0') : 0);
  return digits.size() > 7 && digits[7] >= u'5' ? value + 1 : value;
}

}  // namespace

std::u16string TimeSpan::ToString(std::u16string_view format, const NumberFormat& numbers) const {
  bool negative = Ticks < 0;
  // Negated as unsigned, since the magnitude of the least span, 2^63, does not fit int64_t.
  ClockParts clock(negative ? -static_cast<uint64_t>(Ticks) : static_cast<uint64_t>(Ticks));
  std::u16string text = negative ? u"-" : u"";
  // A single character is taken as a standard format, so "d" alone ends in the exception below.
  if (format.size() > 1) return text + CustomText(clock, format);

  char16_t letter = format.empty() ? u'c' : format[0];
  std::u16string minutes_and_seconds = u":" + Padded(clock.Minutes, 2) + u":" + Padded(clock.Seconds, 2);
  std::u16string fraction = Padded(clock.Fraction, 7);
  switch (letter) {
    case u'c':
    case u't':
    case u'T':
      if (clock.Days > 0) text += Padded(clock.Days, 1) + u".";
      text += Padded(clock.Hours, 2) + minutes_and_seconds;
      return clock.Fraction > 0 ? text + u"." + fraction : text;
    case u'g':
      if (clock.Days > 0) text += Padded(clock.Days, 1) + u":";
      text += Padded(clock.Hours, 1) + minutes_and_seconds;
      return clock.Fraction > 0 ? text + numbers.DecimalSeparator + WithoutTrailingZeros(fraction) : text;
    case u'G':
      return text + Padded(clock.Days, 1) + u":" + Padded(clock.Hours, 2) + minutes_and_seconds +
             numbers.DecimalSeparator + fraction;
    default:
      throw FormatException("Format_InvalidString");
  }
}

TimeSpan TimeSpan::Parse(std::u16string_view text, const NumberFormat& numbers) {
  std::u16string_view rest = Trim(text);
  bool negative = rest.starts_with(u'-');
  // Nothing is trimmed after the sign: a digit must come next, and "- 1" is refused.
  if (negative) rest.remove_prefix(1);

  NumberList list;
  const SpanForm* form = nullptr;
  if (SplitNumbers(rest, numbers, list)) {
    form = std::find_if(std::begin(kForms), std::end(kForms),
                        [&](const SpanForm& f) { return f.Separators == list.Separators; });
  }
  if (!form || form == std::end(kForms)) throw FormatException("Format_BadTimeSpan, " + Utf16ToUtf8(text));

  // Cannot wrap: with all parts at their limits the sum is about 9.2234e18, half of what 64
  // unsigned bits hold.
  uint64_t ticks = 0;
  for (size_t i = 0; i < list.Numbers.size(); ++i) {
    std::u16string_view number = list.Numbers[i];
    switch (form->Parts[i]) {
      case u'd':
        ticks += Limited(number, 10675199, text) * TicksPerDay;
        break;
      case u'h':
        ticks += Limited(number, 23, text) * TicksPerHour;
        break;
      case u'm':
        ticks += Limited(number, 59, text) * TicksPerMinute;
        break;
      case u's':
        ticks += Limited(number, 59, text) * TimeSpan::TicksPerSecond;
        break;
      default:
        ticks += Fraction(number, text);
    }
  }
  // Below zero the range is one tick longer: "-10675199.02:48:05.4775808" is the least span, and
  // the same text without its sign is refused.
  uint64_t most = static_cast<uint64_t>(std::numeric_limits<int64_t>::max()) + (negative ? 1 : 0);
  if (ticks > most) RefuseAsTooLarge(text);
  return {static_cast<int64_t>(negative ? -ticks : ticks)};
}

}  // namespace tavix
