#include "values/calendar.h"

#include <unicode/calendar.h>

#include <chrono>
#include <memory>

#include "base/exception.h"

namespace tavix {
namespace {

constexpr int32_t kDaysBefore1970 = 719162;
constexpr int32_t kLastDay = 3652058;    // 9999-12-31
constexpr int32_t kBuddhistYears = 543;  // ahead of the Gregorian ones

std::unique_ptr<icu::Calendar> MakeCalendar(CalendarKind kind) {
  UErrorCode status = U_ZERO_ERROR;
  icu::Locale locale(kind == CalendarKind::Persian ? "@calendar=persian" : "@calendar=islamic-umalqura");
  std::unique_ptr<icu::Calendar> calendar(
      icu::Calendar::createInstance(icu::TimeZone::getGMT()->clone(), locale, status));
  if (U_FAILURE(status)) throw NotSupportedException("The calendar of this culture is not installed.");
  calendar->setLenient(false);
  calendar->clear();
  return calendar;
}

// A calendar holds the date it computes, so that each call needs one of its own; a copy is made much faster.
std::unique_ptr<icu::Calendar> CopyCalendar(CalendarKind kind) {
  static const std::unique_ptr<icu::Calendar> persian = MakeCalendar(CalendarKind::Persian);
  static const std::unique_ptr<icu::Calendar> um_al_qura = MakeCalendar(CalendarKind::UmAlQura);
  return std::unique_ptr<icu::Calendar>((kind == CalendarKind::Persian ? persian : um_al_qura)->clone());
}

bool IsComputedHere(CalendarKind kind) { return kind == CalendarKind::Gregorian || kind == CalendarKind::ThaiBuddhist; }

}  // namespace

CalendarDate DateOfDay(CalendarKind kind, int32_t day) {
  if (IsComputedHere(kind)) {
    std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day - kDaysBefore1970))};
    int32_t year = static_cast<int32_t>(date.year()) + (kind == CalendarKind::ThaiBuddhist ? kBuddhistYears : 0);
    return {year, static_cast<int32_t>(static_cast<unsigned>(date.month())),
            static_cast<int32_t>(static_cast<unsigned>(date.day()))};
  }
  std::unique_ptr<icu::Calendar> calendar = CopyCalendar(kind);
  UErrorCode status = U_ZERO_ERROR;
  calendar->setTime(static_cast<double>(day - kDaysBefore1970) * U_MILLIS_PER_DAY, status);
  CalendarDate date{calendar->get(UCAL_EXTENDED_YEAR, status), calendar->get(UCAL_MONTH, status) + 1,
                    calendar->get(UCAL_DATE, status)};
  if (U_FAILURE(status) || date.Year < 1) throw ArgumentOutOfRangeException("ArgumentOutOfRange_CalendarRange");
  return date;
}

std::optional<int32_t> DayOfDate(CalendarKind kind, const CalendarDate& date) {
  double day;
  if (IsComputedHere(kind)) {
    const int32_t gregorian_year = date.Year - (kind == CalendarKind::ThaiBuddhist ? kBuddhistYears : 0);
    if (gregorian_year > 9999) return std::nullopt;  // std::chrono::year holds 16 bits only
    std::chrono::year year(gregorian_year);
    std::chrono::year_month_day gregorian(year, std::chrono::month(static_cast<unsigned>(date.Month)),
                                          std::chrono::day(static_cast<unsigned>(date.Day)));
    if (!gregorian.ok()) return std::nullopt;
    day = static_cast<double>(std::chrono::sys_days(gregorian).time_since_epoch().count());
  } else {
    std::unique_ptr<icu::Calendar> calendar = CopyCalendar(kind);
    calendar->set(UCAL_EXTENDED_YEAR, date.Year);
    calendar->set(UCAL_MONTH, date.Month - 1);
    calendar->set(UCAL_DATE, date.Day);
    UErrorCode status = U_ZERO_ERROR;
    day = calendar->getTime(status) / U_MILLIS_PER_DAY;
    if (U_FAILURE(status)) return std::nullopt;
  }
  day += kDaysBefore1970;
  if (day < 0 || day > kLastDay) return std::nullopt;
  return static_cast<int32_t>(day);
}

int32_t YearOfTwoDigits(CalendarKind kind, int32_t digits) {
  constexpr int32_t kLastDayOf2049 = 748381;
  int32_t last = DateOfDay(kind, kLastDayOf2049).Year;
  int32_t year = last - last % 100 + digits;
  return year > last ? year - 100 : year;
}

}  // namespace tavix
