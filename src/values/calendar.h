#pragma once

#include <cstdint>
#include <optional>

namespace tavix {

// The calendars in which cultures write their dates.
enum class CalendarKind : uint8_t { Gregorian, ThaiBuddhist, Persian, UmAlQura };

struct CalendarDate {
  int32_t Year, Month, Day;  // month and day from 1
};

// Days are counted from 0001-01-01 of the Gregorian calendar, which holds for all time here, also before 1582.
// ArgumentOutOfRangeException for a day before the calendar's first year.
CalendarDate DateOfDay(CalendarKind calendar, int32_t day);
// None when the calendar has no such date, or when it lies outside the years 1 to 9999 of the Gregorian one.
std::optional<int32_t> DayOfDate(CalendarKind calendar, const CalendarDate& date);

// The year that two digits mean: one of the hundred years that end with 2049.
int32_t YearOfTwoDigits(CalendarKind calendar, int32_t digits);

}  // namespace tavix
