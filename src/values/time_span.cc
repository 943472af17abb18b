#include "values/time_span.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/exception.h"
#include "base/saturate.h"

namespace tavix {
namespace {

constexpr int64_t kLeast = std::numeric_limits<int64_t>::min();
constexpr int64_t kMost = std::numeric_limits<int64_t>::max();

}  // namespace

TimeSpan TimeSpan::FromParts(int32_t days, int32_t hours, int32_t minutes, int32_t seconds, int32_t milliseconds) {
  int64_t total_seconds = int64_t{days} * 86400 + int64_t{hours} * 3600 + int64_t{minutes} * 60 + seconds;
  int64_t total_milliseconds = total_seconds * 1000 + milliseconds;
  int64_t limit = kMost / TicksPerMillisecond;
  if (total_milliseconds > limit || total_milliseconds < -limit) {
    throw ArgumentOutOfRangeException("Overflow_TimeSpanTooLong");
  }
  return {total_milliseconds * TicksPerMillisecond};
}

TimeSpan TimeSpan::FromUnits(double amount, int64_t ticks_per_unit) {
  if (std::isnan(amount)) throw ArgumentException("Arg_CannotBeNaN");
  double ticks = amount * static_cast<double>(ticks_per_unit);
  if (std::fabs(ticks) > 0x1p63) throw OverflowException("Overflow_TimeSpanTooLong");
  return {Saturate<int64_t>(ticks)};
}

TimeSpan TimeSpan::operator+(TimeSpan other) const {
  TimeSpan sum;
  if (__builtin_add_overflow(Ticks, other.Ticks, &sum.Ticks)) throw OverflowException("Overflow_TimeSpanTooLong");
  return sum;
}

TimeSpan TimeSpan::operator-(TimeSpan other) const {
  TimeSpan difference;
  if (__builtin_sub_overflow(Ticks, other.Ticks, &difference.Ticks)) {
    throw OverflowException("Overflow_TimeSpanTooLong");
  }
  return difference;
}

TimeSpan TimeSpan::operator-() const {
  if (Ticks == kLeast) throw OverflowException("Overflow_NegateTwosCompNum");
  return {-Ticks};
}

TimeSpan TimeSpan::Duration() const {
  if (Ticks == kLeast) throw OverflowException("Overflow_Duration");
  return {Ticks < 0 ? -Ticks : Ticks};
}

double TimeSpan::TotalMilliseconds() const {
  constexpr double kLimit = static_cast<double>(kMost / TicksPerMillisecond);
  return std::clamp(static_cast<double>(Ticks) / static_cast<double>(TicksPerMillisecond), -kLimit, kLimit);
}

}  // namespace tavix
