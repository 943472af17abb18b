#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace tavix {

struct NumberFormat;

// A length of time, also below zero, in ticks of 100 nanoseconds.
struct TimeSpan {
  static constexpr int64_t TicksPerMillisecond = 10'000;
  static constexpr int64_t TicksPerSecond = 1'000 * TicksPerMillisecond;
  static constexpr int64_t TicksPerMinute = 60 * TicksPerSecond;
  static constexpr int64_t TicksPerHour = 60 * TicksPerMinute;
  static constexpr int64_t TicksPerDay = 24 * TicksPerHour;

  int64_t Ticks = 0;

  // Only the sum counts: each part may be negative or beyond its usual range.
  static TimeSpan FromParts(int32_t days, int32_t hours, int32_t minutes, int32_t seconds, int32_t milliseconds);
  // `amount` units, with their fractions cut to whole ticks.
  static TimeSpan FromUnits(double amount, int64_t ticks_per_unit);

  // All of these throw OverflowException for what 64 bits cannot hold.
  TimeSpan operator+(TimeSpan other) const;
  TimeSpan operator-(TimeSpan other) const;
  TimeSpan operator-() const;
  TimeSpan Duration() const;

  // The whole units within the next larger one, as a clock shows them; never above 0 for a negative span.
  int32_t Days() const { return static_cast<int32_t>(Ticks / TicksPerDay); }
  int32_t Hours() const { return static_cast<int32_t>(Ticks / TicksPerHour % 24); }
  int32_t Minutes() const { return static_cast<int32_t>(Ticks / TicksPerMinute % 60); }
  int32_t Seconds() const { return static_cast<int32_t>(Ticks / TicksPerSecond % 60); }
  int32_t Milliseconds() const { return static_cast<int32_t>(Ticks / TicksPerMillisecond % 1000); }
  double TotalMilliseconds() const;

  int32_t Hash() const { return static_cast<int32_t>(Ticks) ^ static_cast<int32_t>(Ticks >> 32); }

  // Formats: "c", "t", "T" or none: 1.02:03:04.5000000, the same everywhere; "g" short and "G" long, with the culture's
  // decimal separator; or a pattern of d, h, m, s, f and F, in which all other characters are quoted.
  std::u16string ToString(std::u16string_view format, const NumberFormat& numbers) const;
  // What ToString writes, with either decimal separator. FormatException for any other text, OverflowException for a
  // part beyond its range.
  static TimeSpan Parse(std::u16string_view text, const NumberFormat& numbers);

  friend auto operator<=>(const TimeSpan&, const TimeSpan&) = default;
};

}  // namespace tavix
