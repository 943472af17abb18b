#include "values/date_time_format.h"

#include <unicode/dcfmtsym.h>
#include <unicode/dtfmtsym.h>
#include <unicode/dtptngen.h>
#include <unicode/smpdtfmt.h>

#include <algorithm>
#include <string_view>

#include "base/digits.h"
#include "base/exception.h"

namespace tavix {
namespace {

std::u16string ToText(const icu::UnicodeString& text) { return std::u16string(text.getBuffer(), text.length()); }

// ICU's letter and the own one for it. Narrow names, which are not unique, become short ones.
std::u16string TranslateRun(char16_t letter, size_t count) {
  auto repeated = [](char16_t c, size_t n) { return std::u16string(n, c); };
  switch (letter) {
    case u'y':
    case u'u':
    case u'r':
      return repeated(u'y', count == 2 ? 2 : 4);
    case u'M':
    case u'L':
      return repeated(u'M', count == 5 ? 3 : count);
    case u'd':
      return repeated(u'd', count);
    case u'E':
    case u'c':
    case u'e':
      return repeated(u'd', count == 4 ? 4 : 3);
    case u'a':
    case u'b':
    case u'B':
      return u"tt";
    case u'H':
    case u'k':
      return repeated(u'H', count);
    case u'h':
    case u'K':
      return repeated(u'h', count);
    case u'm':
    case u's':
      return repeated(letter, count);
    case u'S':
      return repeated(u'f', std::min<size_t>(count, 7));
    case u'G':
      return u"g";
    default:
      return u"";
  }
}

// A pattern as ICU writes it, in the letters of ours.
std::u16string Translate(const icu::UnicodeString& icu_pattern, const DateTimeFormat& format) {
  std::u16string pattern = ToText(icu_pattern), result;
  auto add_text = [&](char16_t c) {
    // Narrow spaces came to some languages with newer data only; results would depend on the machine.
    if (c == u'\u202F') c = u' ';
    bool has_meaning = IsAsciiLetter(c) || std::u16string_view(u"%\\'\"").find(c) != std::u16string_view::npos ||
                       (c == u':' && format.TimeSeparator != u":") || (c == u'/' && format.DateSeparator != u"/");
    if (has_meaning) result += u'\\';
    result += c;
  };
  bool quoted = false;
  for (size_t i = 0; i < pattern.size(); ++i) {
    char16_t c = pattern[i];
    if (c == u'\'') {
      if (i + 1 < pattern.size() && pattern[i + 1] == u'\'') {
        add_text(pattern[++i]);
      } else {
        quoted = !quoted;
      }
    } else if (quoted || !IsAsciiLetter(c)) {
      add_text(c);
    } else {
      size_t end = std::min(pattern.find_first_not_of(c, i), pattern.size());
      result += TranslateRun(c, end - i);
      i = end - 1;
    }
  }
  return result;
}

// What stands between the field of this letter and the one before it; empty when it is the first field.
std::u16string SeparatorBefore(const icu::UnicodeString& icu_pattern, char16_t letter) {
  std::u16string pattern = ToText(icu_pattern);
  size_t end = pattern.find(letter), start = end;
  if (end == pattern.npos) return u"";
  while (start > 0 && !IsAsciiLetter(pattern[start - 1]) && pattern[start - 1] != u'\'') --start;
  return start > 0 ? pattern.substr(start, end - start) : u"";
}

template <size_t N>
void CopyNames(const icu::UnicodeString* names, int32_t count, std::array<std::u16string, N>& target,
               int32_t first = 0) {
  for (size_t i = 0; i < N && first + static_cast<int32_t>(i) < count; ++i) target[i] = ToText(names[first + i]);
}

void ReadNames(const icu::DateFormatSymbols& symbols, const icu::UnicodeString& long_date, DateTimeFormat& format) {
  using Symbols = icu::DateFormatSymbols;
  int32_t count;
  auto months = [&](Symbols::DtContextType context, Symbols::DtWidthType width, DateTimeFormat::Months& target) {
    const icu::UnicodeString* names = symbols.getMonths(count, context, width);
    CopyNames(names, count, target);
  };
  months(Symbols::STANDALONE, Symbols::WIDE, format.MonthNames);
  months(Symbols::STANDALONE, Symbols::ABBREVIATED, format.AbbreviatedMonthNames);
  months(Symbols::FORMAT, Symbols::WIDE, format.MonthGenitiveNames);
  months(Symbols::FORMAT, Symbols::ABBREVIATED, format.AbbreviatedMonthGenitiveNames);
  // Where dates are written with a bare weekday (c), not a bent one (E), all of them are. Weekdays are counted from 1.
  Symbols::DtContextType day_context = long_date.indexOf(u'c') >= 0 ? Symbols::STANDALONE : Symbols::FORMAT;
  const icu::UnicodeString* days = symbols.getWeekdays(count, day_context, Symbols::WIDE);
  CopyNames(days, count, format.DayNames, 1);
  days = symbols.getWeekdays(count, day_context, Symbols::ABBREVIATED);
  CopyNames(days, count, format.AbbreviatedDayNames, 1);
  std::array<std::u16string, 2> halves;
  const icu::UnicodeString* designators = symbols.getAmPmStrings(count);
  CopyNames(designators, count, halves);
  format.AMDesignator = halves[0];
  format.PMDesignator = halves[1];
  const icu::UnicodeString* eras = symbols.getEras(count);
  if (count > 0) format.EraName = ToText(eras[count - 1]);
}

std::unique_ptr<icu::SimpleDateFormat> IcuFormat(icu::DateFormat::EStyle date, icu::DateFormat::EStyle time,
                                                 const icu::Locale& locale) {
  std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createDateTimeInstance(date, time, locale));
  auto* simple = dynamic_cast<icu::SimpleDateFormat*>(format.get());
  if (!simple) throw NotSupportedException(std::string("There are no date formats for ") + locale.getName() + ".");
  format.release();
  return std::unique_ptr<icu::SimpleDateFormat>(simple);
}

icu::UnicodeString IcuPattern(icu::DateFormat::EStyle date, icu::DateFormat::EStyle time, const icu::Locale& locale) {
  icu::UnicodeString pattern;
  return IcuFormat(date, time, locale)->toPattern(pattern);
}

CalendarKind CalendarOf(const icu::Locale& locale) {
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<icu::Calendar> calendar(icu::Calendar::createInstance(locale, status));
  std::string_view type = calendar ? calendar->getType() : "";
  return type == "buddhist"           ? CalendarKind::ThaiBuddhist
         : type == "persian"          ? CalendarKind::Persian
         : type == "islamic-umalqura" ? CalendarKind::UmAlQura
                                      : CalendarKind::Gregorian;
}

// A date with the whole year, which comes first because it is read back rightly in every century, and one with two
// digits of it, as people type it.
std::vector<std::u16string> WithBothYears(const std::u16string& pattern) {
  size_t year = pattern.find(u'y');
  if (year == pattern.npos) return {pattern};
  size_t end = std::min(pattern.find_first_not_of(u'y', year), pattern.size());
  std::u16string before = pattern.substr(0, year), behind = pattern.substr(end);
  return {before + u"yyyy" + behind, before + u"yy" + behind};
}

}  // namespace

bool IsInvariantLetter(char16_t letter) {
  return std::u16string_view(u"oOrRsu").find(letter) != std::u16string_view::npos;
}

const DateTimeFormat& DateTimeFormat::Invariant() {
  static const DateTimeFormat invariant;
  return invariant;
}

DateTimeFormat DateTimeFormat::ForLocale(const std::string& name) {
  using Style = icu::DateFormat;
  icu::Locale locale(name.c_str());
  DateTimeFormat format;
  format.Calendar = CalendarOf(locale);
  icu::UnicodeString long_date = IcuPattern(Style::kFull, Style::kNone, locale);
  ReadNames(*IcuFormat(Style::kFull, Style::kNone, locale)->getDateFormatSymbols(), long_date, format);

  UErrorCode status = U_ZERO_ERROR;
  icu::DecimalFormatSymbols numbers(locale, status);
  format.ZeroDigit = static_cast<char32_t>(numbers.getSymbol(icu::DecimalFormatSymbols::kZeroDigitSymbol).char32At(0));

  icu::UnicodeString short_date = IcuPattern(Style::kShort, Style::kNone, locale);
  icu::UnicodeString short_time = IcuPattern(Style::kNone, Style::kShort, locale);
  format.DateSeparator = SeparatorBefore(short_date, u'M');
  if (format.DateSeparator.empty()) format.DateSeparator = SeparatorBefore(short_date, u'd');
  format.TimeSeparator = SeparatorBefore(short_time, u'm');

  format.ShortDatePatterns = WithBothYears(Translate(short_date, format));
  // "15.04.05" is a time where times have points as well.
  if (format.DateSeparator == format.TimeSeparator) format.ShortDatePatterns.resize(1);
  format.LongDatePatterns = {Translate(long_date, format),
                             Translate(IcuPattern(Style::kLong, Style::kNone, locale), format)};
  format.ShortTimePatterns = {Translate(short_time, format)};
  format.LongTimePatterns = {Translate(IcuPattern(Style::kNone, Style::kMedium, locale), format)};

  std::unique_ptr<icu::DateTimePatternGenerator> generator(
      icu::DateTimePatternGenerator::createInstance(locale, status));
  if (U_FAILURE(status)) throw NotSupportedException("There are no date formats for " + name + ".");
  format.YearMonthPatterns = {Translate(generator->getBestPattern(u"yMMMM", status), format)};
  format.MonthDayPatterns = {Translate(generator->getBestPattern(u"MMMMd", status), format)};

  if (format.Calendar != CalendarKind::Gregorian) {
    format.Gregorian = std::make_shared<DateTimeFormat>(ForLocale(name + "@calendar=gregorian"));
  }
  return format;
}

std::vector<std::u16string> DateTimeFormat::PatternsOf(char16_t letter) const {
  auto joined = [](const std::vector<std::u16string>& dates, const std::vector<std::u16string>& times) {
    std::vector<std::u16string> both;
    for (const std::u16string& date : dates) {
      for (const std::u16string& time : times) both.push_back(date + u" " + time);
    }
    return both;
  };
  switch (letter) {
    case u'd':
      return ShortDatePatterns;
    case u'D':
      return LongDatePatterns;
    case u'f':
      return joined(LongDatePatterns, ShortTimePatterns);
    case u'F':
      return joined(LongDatePatterns, LongTimePatterns);
    case u'g':
      return joined(ShortDatePatterns, ShortTimePatterns);
    case u'G':
      return joined(ShortDatePatterns, LongTimePatterns);
    case u'm':
    case u'M':
      return MonthDayPatterns;
    case u'o':
    case u'O':
      return {u"yyyy'-'MM'-'dd'T'HH':'mm':'ss.fffffffK"};
    case u'r':
    case u'R':
      return {u"ddd, dd MMM yyyy HH':'mm':'ss 'GMT'"};
    case u's':
      return {u"yyyy'-'MM'-'dd'T'HH':'mm':'ss"};
    case u't':
      return ShortTimePatterns;
    case u'T':
      return LongTimePatterns;
    case u'u':
      return {u"yyyy'-'MM'-'dd HH':'mm':'ss'Z'"};
    case u'U':
      return (Gregorian ? *Gregorian : *this).PatternsOf(u'F');
    case u'y':
    case u'Y':
      return YearMonthPatterns;
    default:
      throw FormatException("Format_InvalidString");
  }
}

}  // namespace tavix
