#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "values/time_span.h"

namespace tavix {

class CultureInfo;

// A moment by the Gregorian calendar, from 0001-01-01 to 9999-12-31, in ticks of 100 nanoseconds, and whether it is
// meant as local time or UTC. Comparisons look at the ticks alone.
class DateTime {
 public:
  enum class Kind : uint8_t {
    Unspecified,
    Utc,
    Local,
    LocalFirst  // local, and the first of two moments that clocks show alike when they are set back
  };
  static constexpr int64_t MaxTicks = 3155378975999999999;
  static constexpr int64_t InRange(int64_t ticks) { return std::clamp<int64_t>(ticks, 0, MaxTicks); }

  constexpr DateTime() = default;
  // The ticks must lie in 0 to MaxTicks.
  constexpr DateTime(int64_t ticks, Kind kind) : ticks_(ticks), kind_(kind) {}

  static DateTime FromParts(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second,
                            int32_t millisecond);
  static DateTime UtcNow();
  static DateTime Now();

  int64_t Ticks() const { return ticks_; }
  // 0 unspecified, 1 UTC, 2 local.
  int32_t KindNumber() const { return kind_ == Kind::LocalFirst ? 2 : static_cast<int32_t>(kind_); }
  Kind GetKind() const { return kind_; }
  bool IsLocal() const { return kind_ >= Kind::Local; }

  int32_t Year() const;
  int32_t Month() const;
  int32_t Day() const;
  int32_t DayOfYear() const;
  int32_t DayOfWeek() const { return static_cast<int32_t>((ticks_ / TimeSpan::TicksPerDay + 1) % 7); }  // Sunday is 0
  DateTime Date() const { return {ticks_ - ticks_ % TimeSpan::TicksPerDay, kind_}; }
  TimeSpan TimeOfDay() const { return {ticks_ % TimeSpan::TicksPerDay}; }
  int32_t Hash() const { return TimeSpan{ticks_}.Hash(); }

  // All of these keep the kind. A result outside the range is an ArgumentOutOfRangeException that names the parameter.
  DateTime Add(TimeSpan span, const char* parameter = "value") const;
  DateTime Subtract(TimeSpan span, const char* parameter = "value") const;
  DateTime AddUnits(double amount, int64_t ticks_per_unit) const;
  // The day becomes the last of the month where that is shorter.
  DateTime AddMonths(int32_t months) const;
  DateTime AddYears(int32_t years) const;

  static int32_t DaysInMonth(int32_t year, int32_t month);
  static bool IsLeapYear(int32_t year);

  // By the system's time zone. What is neither counts as UTC when it becomes local, and as local when it becomes UTC.
  // Results outside the range become its first or last moment.
  DateTime ToLocalTime() const;
  DateTime ToUniversalTime() const;
  bool IsDaylightSavingTime() const;

  // Ticks since 1601-01-01 UTC, as Windows counts them.
  static DateTime FromFileTimeUtc(int64_t file_time);
  int64_t ToFileTimeUtc() const;
  int64_t ToFileTime() const { return ToUniversalTime().ToFileTimeUtc(); }

  // Days since 1899-12-30; the fraction counts forward also in days before that.
  static DateTime FromOADate(double date);
  double ToOADate() const;

  // Ticks and kind in one number. Local times are kept as moments, so that they are right in another time zone.
  static DateTime FromBinary(int64_t packed);
  int64_t ToBinary() const;

  // One of the standard letters "dDfFgGmMoOrRstTuUyY" or a pattern, see DateTimeFormat; "G" for none.
  std::u16string ToString(std::u16string_view format, const CultureInfo& culture) const;
  // The value in every pattern of every standard letter.
  std::vector<std::u16string> GetDateTimeFormats(const CultureInfo& culture) const;

  // Reads what ToString writes in any of the culture's standard formats, dates and times alone, and the formats that
  // are the same everywhere. Missing parts are today's, or the first. A text that names its offset from UTC gives that
  // moment in local time. FormatException for any other text.
  static DateTime Parse(std::u16string_view text, const CultureInfo& culture);
  // Only a text that fits the one format.
  static DateTime ParseExact(std::u16string_view text, std::u16string_view format, const CultureInfo& culture);

  friend bool operator==(const DateTime& a, const DateTime& b) { return a.ticks_ == b.ticks_; }
  friend auto operator<=>(const DateTime& a, const DateTime& b) { return a.ticks_ <=> b.ticks_; }

 private:
  int64_t ticks_ = 0;
  Kind kind_ = Kind::Unspecified;
};

}  // namespace tavix
