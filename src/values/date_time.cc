#include "values/date_time.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "base/exception.h"
#include "base/saturate.h"
#include "values/calendar.h"
#include "values/local_zone.h"
#include "values/value_failures.h"

namespace tavix {
namespace {

constexpr int64_t kTicksPerDay = TimeSpan::TicksPerDay;
constexpr int64_t kMillisecondsPerDay = 86'400'000;
constexpr int64_t kTicksAt1601 = 504'911'232'000'000'000;
constexpr int64_t kTicksAt1899 = 599'264'352'000'000'000;  // December 30
constexpr int64_t kTicksAt100 = 31'241'376'000'000'000;
constexpr int64_t kTicksAt1970 = 621'355'968'000'000'000;

[[noreturn]] void RefuseResult(const char* parameter) {
  throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_DateArithmetic", parameter));
}

CalendarDate GregorianDate(int64_t ticks) {
  return DateOfDay(CalendarKind::Gregorian, static_cast<int32_t>(ticks / kTicksPerDay));
}

int64_t TicksOfDate(int32_t year, int32_t month, int32_t day) {
  return DayOfDate(CalendarKind::Gregorian, {year, month, day}).value() * kTicksPerDay;
}

bool IsYear(int32_t year) { return year >= 1 && year <= 9999; }
bool IsMonth(int32_t month) { return month >= 1 && month <= 12; }

int32_t LengthOfMonth(int32_t year, int32_t month) {
  std::chrono::year_month_day_last last{std::chrono::year(year),
                                        std::chrono::month_day_last(std::chrono::month(static_cast<unsigned>(month)))};
  return static_cast<int32_t>(static_cast<unsigned>(last.day()));
}

void TestYear(int32_t year) {
  if (!IsYear(year)) throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_Year", "year"));
}

}  // namespace

DateTime DateTime::FromParts(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second,
                             int32_t millisecond) {
  if (millisecond < 0 || millisecond > 999) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_Range, 0, 999", "millisecond"));
  }
  if (!IsYear(year) || !IsMonth(month) || day < 1 || day > LengthOfMonth(year, month)) {
    throw ArgumentOutOfRangeException("ArgumentOutOfRange_BadYearMonthDay");
  }
  if (hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59) {
    throw ArgumentOutOfRangeException("ArgumentOutOfRange_BadHourMinuteSecond");
  }
  int64_t seconds = int64_t{hour} * 3600 + int64_t{minute} * 60 + second;
  return {
      TicksOfDate(year, month, day) + seconds * TimeSpan::TicksPerSecond + millisecond * TimeSpan::TicksPerMillisecond,
      Kind::Unspecified};
}

DateTime DateTime::UtcNow() {
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, TimeSpan::TicksPerSecond>>;
  auto since_1970 = std::chrono::system_clock::now().time_since_epoch();
  return {InRange(kTicksAt1970 + std::chrono::duration_cast<Ticks>(since_1970).count()), Kind::Utc};
}

DateTime DateTime::Now() { return UtcNow().ToLocalTime(); }

int32_t DateTime::Year() const { return GregorianDate(ticks_).Year; }
int32_t DateTime::Month() const { return GregorianDate(ticks_).Month; }
int32_t DateTime::Day() const { return GregorianDate(ticks_).Day; }
int32_t DateTime::DayOfYear() const {
  return static_cast<int32_t>((ticks_ - TicksOfDate(Year(), 1, 1)) / kTicksPerDay) + 1;
}

DateTime DateTime::Add(TimeSpan span, const char* parameter) const {
  int64_t sum;
  if (__builtin_add_overflow(ticks_, span.Ticks, &sum) || sum < 0 || sum > MaxTicks) RefuseResult(parameter);
  return {sum, kind_};
}

DateTime DateTime::Subtract(TimeSpan span, const char* parameter) const {
  int64_t difference;
  if (__builtin_sub_overflow(ticks_, span.Ticks, &difference) || difference < 0 || difference > MaxTicks) {
    RefuseResult(parameter);
  }
  return {difference, kind_};
}

DateTime DateTime::AddUnits(double amount, int64_t ticks_per_unit) const {
  if (std::isnan(amount)) RefuseResult("value");
  if (std::fabs(amount) > static_cast<double>(MaxTicks / ticks_per_unit)) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_AddValue", "value"));
  }
  double whole = std::trunc(amount);
  int64_t fraction = Saturate<int64_t>((amount - whole) * static_cast<double>(ticks_per_unit));
  return Add({Saturate<int64_t>(whole) * ticks_per_unit + fraction});
}

DateTime DateTime::AddMonths(int32_t months) const {
  if (months < -120000 || months > 120000) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_DateTimeBadMonths", "months"));
  }
  CalendarDate date = GregorianDate(ticks_);
  int32_t month_count = date.Year * 12 + date.Month - 1 + months;
  if (month_count < 12 || !IsYear(month_count / 12)) RefuseResult("months");
  int32_t year = month_count / 12, month = month_count % 12 + 1;
  int32_t day = std::min(date.Day, LengthOfMonth(year, month));
  return {TicksOfDate(year, month, day) + TimeOfDay().Ticks, kind_};
}

DateTime DateTime::AddYears(int32_t years) const {
  if (years < -10000 || years > 10000) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_DateTimeBadYears", "value"));
  }
  if (!IsYear(Year() + years)) RefuseResult("value");
  return AddMonths(years * 12);
}

int32_t DateTime::DaysInMonth(int32_t year, int32_t month) {
  if (!IsMonth(month)) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_Month", "month") +
                                      "\r\nArgumentOutOfRange_ActualValue, " + std::to_string(month));
  }
  TestYear(year);
  return LengthOfMonth(year, month);
}

bool DateTime::IsLeapYear(int32_t year) {
  TestYear(year);
  return std::chrono::year(year).is_leap();
}

DateTime DateTime::ToLocalTime() const {
  if (IsLocal()) return *this;
  std::shared_ptr<const LocalZone> zone = LocalZone::Current();
  int64_t offset = zone->AtUtc(ticks_).Total;
  int64_t local = ticks_ + offset;
  // The later of two moments is the one that a local time means by itself.
  bool is_first = zone->AtLocal(local, false).Total != offset && zone->AtLocal(local, true).Total == offset;
  return {InRange(local), is_first ? Kind::LocalFirst : Kind::Local};
}

DateTime DateTime::ToUniversalTime() const {
  if (kind_ == Kind::Utc) return *this;
  return {InRange(ticks_ - LocalZone::Current()->AtLocal(ticks_, kind_ == Kind::LocalFirst).Total), Kind::Utc};
}

bool DateTime::IsDaylightSavingTime() const {
  return kind_ != Kind::Utc && LocalZone::Current()->AtLocal(ticks_, kind_ == Kind::LocalFirst).Daylight != 0;
}

DateTime DateTime::FromFileTimeUtc(int64_t file_time) {
  if (file_time < 0 || file_time > MaxTicks - kTicksAt1601) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_FileTimeInvalid", "fileTime"));
  }
  return {file_time + kTicksAt1601, Kind::Utc};
}

int64_t DateTime::ToFileTimeUtc() const {
  int64_t file_time = (IsLocal() ? ToUniversalTime() : *this).ticks_ - kTicksAt1601;
  if (file_time < 0) throw ArgumentOutOfRangeException("ArgumentOutOfRange_FileTimeInvalid");
  return file_time;
}

DateTime DateTime::FromOADate(double date) {
  if (!(date > -657435 && date < 2958466)) throw ArgumentException("Arg_OleAutDateInvalid");
  int64_t milliseconds = Saturate<int64_t>(date * double{kMillisecondsPerDay} + (date >= 0 ? 0.5 : -0.5));
  if (milliseconds < 0) milliseconds -= milliseconds % kMillisecondsPerDay * 2;
  milliseconds += kTicksAt1899 / TimeSpan::TicksPerMillisecond;
  if (milliseconds < 0 || milliseconds > MaxTicks / TimeSpan::TicksPerMillisecond) {
    throw ArgumentException("Arg_OleAutDateScale");
  }
  return {milliseconds * TimeSpan::TicksPerMillisecond, Kind::Unspecified};
}

double DateTime::ToOADate() const {
  if (ticks_ == 0) return 0;
  int64_t ticks = ticks_ < kTicksPerDay ? ticks_ + kTicksAt1899 : ticks_;  // a time of day without a date
  if (ticks < kTicksAt100) throw OverflowException("Arg_OleAutDateInvalid");
  int64_t milliseconds = (ticks - kTicksAt1899) / TimeSpan::TicksPerMillisecond;
  int64_t fraction = milliseconds % kMillisecondsPerDay;
  if (fraction < 0) milliseconds -= (kMillisecondsPerDay + fraction) * 2;
  return static_cast<double>(milliseconds) / double{kMillisecondsPerDay};
}

// Bits 0 to 61 hold the ticks, bits 62 and 63 the kind: 0, 1 for UTC, 2 for local. A local time is packed in UTC, which
// may lie a few hours outside the range; what lies before its start wraps around.
int64_t DateTime::ToBinary() const {
  constexpr uint64_t kTicksMask = (uint64_t{1} << 62) - 1;
  if (!IsLocal()) return ticks_ | int64_t{KindNumber()} << 62;
  int64_t utc = ticks_ - LocalZone::Current()->AtLocal(ticks_, kind_ == Kind::LocalFirst).Total;
  return static_cast<int64_t>((static_cast<uint64_t>(utc) & kTicksMask) | uint64_t{1} << 63);
}

DateTime DateTime::FromBinary(int64_t packed) {
  constexpr int64_t kWrap = int64_t{1} << 62;
  int64_t ticks = packed & (kWrap - 1);
  auto test = [](int64_t t) {
    if (t > MaxTicks) throw ArgumentException(KeyWithParameter("Argument_DateTimeBadBinaryData", "dateData"));
  };
  if (packed >= 0) {
    test(ticks);
    return {ticks, packed & kWrap ? Kind::Utc : Kind::Unspecified};
  }
  if (ticks > kWrap - kTicksPerDay) ticks -= kWrap;
  int64_t moment = InRange(ticks);
  int64_t local = ticks + LocalZone::Current()->AtUtc(moment).Total;
  if (local < 0) local += kTicksPerDay;
  test(local);
  return {local, DateTime(moment, Kind::Utc).ToLocalTime().kind_};
}

}  // namespace tavix
