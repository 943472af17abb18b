#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "values/calendar.h"

namespace tavix {

// How a culture writes dates and times. As made, it is the invariant culture's.
//
// The letters of its patterns, one to as many as stand here: d day, ddd dddd weekday, M month, MMM MMMM its name,
// y yy year without its century, yyyy year, g era, h hour of 12, H hour of 24, m minute, s second, f... to seven digits
// of a second, F... the same without zeros at the end, t tt half of the day, z zz zzz offset from UTC, K "Z" for UTC
// and the offset for local times. ":" and "/" are the culture's own separators.
struct DateTimeFormat {
  static constexpr std::u16string_view StandardLetters = u"dDfFgGmMoOrRstTuUyY";
  static constexpr std::u16string_view PatternLetters = u"dfFghHKmMstyz:/";

  CalendarKind Calendar = CalendarKind::Gregorian;
  char32_t ZeroDigit = U'0';
  std::u16string DateSeparator = u"/";
  std::u16string TimeSeparator = u":";
  std::u16string AMDesignator = u"AM";
  std::u16string PMDesignator = u"PM";
  std::u16string EraName = u"A.D.";
  std::array<std::u16string, 7> DayNames = {u"Sunday",   u"Monday", u"Tuesday", u"Wednesday",
                                            u"Thursday", u"Friday", u"Saturday"};
  std::array<std::u16string, 7> AbbreviatedDayNames = {u"Sun", u"Mon", u"Tue", u"Wed", u"Thu", u"Fri", u"Sat"};
  using Months = std::array<std::u16string, 12>;
  Months MonthNames = {u"January", u"February", u"March",     u"April",   u"May",      u"June",
                       u"July",    u"August",   u"September", u"October", u"November", u"December"};
  Months AbbreviatedMonthNames = {u"Jan", u"Feb", u"Mar", u"Apr", u"May", u"Jun",
                                  u"Jul", u"Aug", u"Sep", u"Oct", u"Nov", u"Dec"};
  // As they stand beside a day, where a language bends them.
  Months MonthGenitiveNames = MonthNames;
  Months AbbreviatedMonthGenitiveNames = AbbreviatedMonthNames;

  // The first of each is the one that formats and texts use.
  std::vector<std::u16string> ShortDatePatterns = {u"MM/dd/yyyy", u"yyyy-MM-dd"};
  std::vector<std::u16string> LongDatePatterns = {u"dddd, dd MMMM yyyy"};
  std::vector<std::u16string> ShortTimePatterns = {u"HH:mm", u"hh:mm tt", u"H:mm", u"h:mm tt"};
  std::vector<std::u16string> LongTimePatterns = {u"HH:mm:ss"};
  std::vector<std::u16string> YearMonthPatterns = {u"yyyy MMMM"};
  std::vector<std::u16string> MonthDayPatterns = {u"MMMM dd"};

  // The same culture in the Gregorian calendar; none when this is that.
  std::shared_ptr<const DateTimeFormat> Gregorian;

  bool IsReadOnly = false;

  static const DateTimeFormat& Invariant();
  // What ICU knows of the locale.
  static DateTimeFormat ForLocale(const std::string& locale);

  // Every pattern that a standard letter stands for, the first one first. FormatException for any other letter.
  // "o", "r", "s" and "u" are written with the invariant format, "U" with the Gregorian one.
  std::vector<std::u16string> PatternsOf(char16_t letter) const;
};

// Whether the letter's pattern is the same in all cultures.
bool IsInvariantLetter(char16_t letter);

}  // namespace tavix
