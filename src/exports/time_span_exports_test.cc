/*
 * Calls the exported time span functions through handles, as a C caller would, and checks sums,
 * units, limits, order, writing and reading. Calls that should succeed pass NoError(); those that
 * should fail run inside FailureOf, and most are judged by the error key at the start of the text.
 * Tables of cases run through one loop each, and exact results are compared as ticks.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "exports/call_test_helpers.h"
#include "tavix/date_time.h"
#include "tavix/time_span.h"

namespace tavix {
namespace {

using ::testing::StartsWith;

// Each new value gets its own handle, so tests for equal spans compare the ticks behind the
// handles.
int64_t TicksOfSpan(TavixHandle span) { return TimeSpan_get_Ticks(span, NoError()); }
std::string SpanText(TavixHandle span, const char* format = nullptr) {
  return Take(TimeSpan_ToStringF(span, format, NoError()));
}

TEST(TimeSpanExports, SumUpTheirParts) {
  struct Case {
    int days, hours, minutes, seconds, milliseconds;
    const char* text;
  };
  // Parts of mixed sign are added up before anything is written: -1 day and 1 hour make -23:00:00,
  // with one sign for the whole. 10675199 is the greatest number of whole days that fits in 64
  // bits of ticks.
  for (const Case& c : {Case{1, 2, 3, 4, 500, "1.02:03:04.5000000"}, Case{0, 25, 0, 0, 0, "1.01:00:00"},
                        Case{-1, 1, 0, 0, 0, "-23:00:00"}, Case{0, 0, -90, 0, 0, "-01:30:00"},
                        Case{10675199, 0, 0, 0, 0, "10675199.00:00:00"}}) {
    TavixHandle span = TimeSpan_CreateTimeSpan(c.days, c.hours, c.minutes, c.seconds, c.milliseconds, NoError());
    EXPECT_EQ(SpanText(span), c.text);
    // Reading the text back must give the same ticks, so writer and parser are held to one form.
    EXPECT_EQ(TicksOfSpan(TimeSpan_Parse(c.text, NoError())), TicksOfSpan(span)) << c.text;
  }
  // 10675200 is one day too many. 213503983 days would wrap in a plain 64-bit product to
  // 574904483840 ticks, less than a day, so a check of the result alone would miss it.
  for (int days : {10675200, 213503983, 2147483647, -2147483647}) {
    EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_CreateTimeSpan(days, 0, 0, 0, 0, e); }),
                StartsWith("Overflow_TimeSpanTooLong:"));
  }
  // Each part is cut towards zero and keeps the sign: -90.5 minutes are 0 days, -1 hour, -30
  // minutes and -30 seconds, while the total keeps the fraction.
  TavixHandle negative = TimeSpan_FromMinutes(-90.5, NoError());
  EXPECT_EQ(TimeSpan_get_Days(negative, NoError()), 0);
  EXPECT_EQ(TimeSpan_get_Hours(negative, NoError()), -1);
  EXPECT_EQ(TimeSpan_get_Minutes(negative, NoError()), -30);
  EXPECT_EQ(TimeSpan_get_Seconds(negative, NoError()), -30);
  EXPECT_EQ(TimeSpan_get_TotalMinutes(negative, NoError()), -90.5);
  // These ticks are -1234.5678 milliseconds: -1 second goes to its own part, -234 remains and the
  // fraction is dropped.
  EXPECT_EQ(TimeSpan_get_Milliseconds(TimeSpan_CreateTimeSpanT(-12'345'678, NoError()), NoError()), -234);
  EXPECT_EQ(TicksOfSpan(TimeSpan_op_Addition(Ticks(5), Ticks(-7), NoError())), -2);
  EXPECT_EQ(TicksOfSpan(TimeSpan_op_Subtraction(Ticks(5), Ticks(-7), NoError())), 12);
  EXPECT_EQ(TicksOfSpan(TimeSpan_op_UnaryNegation(Ticks(5), NoError())), -5);
}

TEST(TimeSpanExports, CountInEveryUnit) {
  struct Unit {
    int64_t (*ticks)(char**);
    TavixHandle (*from)(double, char**);
    double (*total)(TavixHandle, char**);
    int64_t milliseconds;
  };
  for (const Unit& unit :
       {Unit{TimeSpan_TicksPerDay, TimeSpan_FromDays, TimeSpan_get_TotalDays, 86400000},
        Unit{TimeSpan_TicksPerHour, TimeSpan_FromHours, TimeSpan_get_TotalHours, 3600000},
        Unit{TimeSpan_TicksPerMinute, TimeSpan_FromMinutes, TimeSpan_get_TotalMinutes, 60000},
        Unit{TimeSpan_TicksPerSecond, TimeSpan_FromSeconds, TimeSpan_get_TotalSeconds, 1000},
        Unit{TimeSpan_TicksPerMillisecond, TimeSpan_FromMilliseconds, TimeSpan_get_TotalMilliseconds, 1}}) {
    // A millisecond has 10000 ticks, so the table needs only the length of each unit in
    // milliseconds.
    EXPECT_EQ(unit.ticks(NoError()), unit.milliseconds * 10000);
    TavixHandle span = unit.from(-2.5, NoError());
    // -2.5 units times 10000 ticks give the factor -25000; for a day that makes -2160000000000
    // ticks.
    EXPECT_EQ(TicksOfSpan(span), unit.milliseconds * -25000);
    EXPECT_EQ(unit.total(span, NoError()), -2.5);
  }
}

TEST(TimeSpanExports, RefuseWhatTheyCannotHold) {
  TavixHandle least = TimeSpan_MinValue(NoError()), most = TimeSpan_MaxValue(NoError());
  // Half a millisecond must survive as 5000 ticks and not be rounded to a whole one.
  EXPECT_EQ(TicksOfSpan(TimeSpan_FromMilliseconds(0.5, NoError())), 5000);
  // Subtracting -1 moves away from the lower limit, so this must not count as an overflow.
  EXPECT_EQ(TicksOfSpan(TimeSpan_Subtract(least, Ticks(-1), NoError())), INT64_MIN + 1);
  EXPECT_EQ(TicksOfSpan(TimeSpan_Duration(most, NoError())), INT64_MAX);
  // The exact quotient is -922337203685477.5808, but the getter is expected to stop at whole
  // milliseconds here. InUnits would keep a fraction, so it cannot stand in for the value's own
  // TotalMilliseconds.
  EXPECT_EQ(TimeSpan_get_TotalMilliseconds(least, NoError()), -922337203685477.0);
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_FromDays(NAN, e); }), StartsWith("Arg_CannotBeNaN:"));
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_FromDays(INFINITY, e); }), StartsWith("Overflow_TimeSpanTooLong:"));
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_Add(most, Ticks(1), e); }), StartsWith("Overflow_TimeSpanTooLong:"));
  // The least value has no positive counterpart in 64 bits, so Negate and Duration both fail, each
  // with its own key.
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_Negate(least, e); }), StartsWith("Overflow_NegateTwosCompNum:"));
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_Duration(least, e); }), StartsWith("Overflow_Duration:"));
}

TEST(TimeSpanExports, CompareWithAnything) {
  TavixHandle span = Ticks(5), date = DateTime_MinValue(NoError());
  ExpectOrder({TimeSpan_Compare, TimeSpan_CompareToV, TimeSpan_CompareTo},
              {TimeSpan_EqualsO, TimeSpan_EqualsTT, TimeSpan_op_Equality, TimeSpan_Equals}, TimeSpan_op_Inequality,
              TimeSpan_op_LessThan, TimeSpan_op_LessThanOrEqual, TimeSpan_op_GreaterThan,
              TimeSpan_op_GreaterThanOrEqual, Ticks(-6), span);
  // A handle that names nothing sorts before any span and is no failure.
  EXPECT_EQ(TimeSpan_CompareTo(span, 0, NoError()), 1);
  EXPECT_FALSE(TimeSpan_Equals(span, date, NoError()));
  // Equals wants the second handle to name a TimeSpan, so two zeros are not equal. EqualsTT reads
  // both handles as values, and there 0 counts as a span of no ticks.
  EXPECT_FALSE(TimeSpan_Equals(0, 0, NoError()));
  EXPECT_TRUE(TimeSpan_EqualsTT(0, Ticks(0), NoError()));
  EXPECT_EQ(TimeSpan_GetHashCode(span, NoError()), TimeSpan_GetHashCode(Ticks(5), NoError()));
  // Equals answers false for a date, but CompareTo has no order to offer and fails. As the first
  // argument a date fails with the key for a wrong cast.
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_CompareTo(span, date, e); }), StartsWith("Arg_MustBeTimeSpan:"));
  EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_get_Ticks(date, e); }), StartsWith("Arg_InvalidCastException:"));
}

TEST(TimeSpanExports, AreWrittenInEveryFormat) {
  struct Case {
    int64_t ticks;
    const char *format, *text;
  };
  constexpr int64_t kLong = 937845000000;  // 1 day 2 hours 3 minutes 4.5 seconds
  // "T" writes seven digits of fraction, "g" drops trailing zeros and a day part of zero, and "G"
  // keeps both. In custom formats "fff" gives .500 where "FFF" gives .5, and a negative span keeps
  // its sign.
  for (const Case& c : {Case{INT64_MIN, "", "-10675199.02:48:05.4775808"},
                        {kLong, "T", "1.02:03:04.5000000"},
                        {kLong, "g", "1:2:03:04.5"},
                        {15000000, "g", "0:00:01.5"},
                        {kLong, "G", "1:02:03:04.5000000"},
                        {0, "G", "0:00:00:00.0000000"},
                        {kLong, "d' days 'hh\\:mm\\:ss\\.fff", "1 days 02:03:04.500"},
                        {-kLong, "%h", "-2"},
                        {kLong, "s\\.FFF", "4.5"}}) {
    EXPECT_EQ(SpanText(Ticks(c.ticks), c.format), c.text) << c.format;
  }
  // An unknown letter, a bare colon, an open quote, too many h, a lone percent sign and a trailing
  // backslash. Handle 0 reads as a zero span, so the format alone causes the failure.
  for (const char* format : {"x", "hh:mm", "hh'", "hhh", "%", "hh\\"}) {
    EXPECT_NE(FailureOf([&](char** e) { TimeSpan_ToStringF(0, format, e); }), "") << format;
  }
}

TEST(TimeSpanExports, AreReadFromAllForms) {
  struct Case {
    const char* text;
    int64_t ticks;
  };
  constexpr int64_t kDay = 864000000000, kHour = 36000000000, kMinute = 600000000, kSecond = 10000000;
  // A lone number means days, two parts mean hours and minutes, and the first of four means days.
  // The fraction 0.012345678 is 123456.78 ticks and is rounded to 123457. The last text has a
  // magnitude one above INT64_MAX, so it is valid only with its minus sign.
  for (const Case& c : {Case{"5", 5 * kDay},
                        {"2:03", 2 * kHour + 3 * kMinute},
                        {"1.2:03", kDay + 2 * kHour + 3 * kMinute},
                        {"1:2:03:04", kDay + 2 * kHour + 3 * kMinute + 4 * kSecond},
                        {" -1.02:03:04.5 ", -(kDay + 2 * kHour + 3 * kMinute + 4 * kSecond + kSecond / 2)},
                        {"0:0:0.012345678", 123457},
                        {"-10675199.02:48:05.4775808", INT64_MIN}}) {
    EXPECT_EQ(TicksOfSpan(TimeSpan_Parse(c.text, NoError())), c.ticks) << c.text;
  }
  // These have the wrong shape; "1.5", for one, has days and a point but no minutes after the
  // hours.
  for (const char* text : {"", "abc", "1:", "1.5", "1:2:3:4:5:6", "- 1", "1 2"}) {
    EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_Parse(text, e); }),
                StartsWith("Format_BadTimeSpan, " + std::string(text) + ":"));
  }
  // The shape is right but a number is too great. Hours end at 23 here, though
  // TimeSpan_CreateTimeSpan accepts 25, and eight digits of fraction fail when the first is not
  // zero.
  for (const char* text :
       {"24:00", "0:60", "10675200", "0:0:0.12345678", "10675199.02:48:05.4775808", "99999999999999999999999"}) {
    EXPECT_THAT(FailureOf([&](char** e) { TimeSpan_Parse(text, e); }),
                StartsWith("Overflow_TimeSpanElementTooLarge, " + std::string(text) + ":"));
  }
}

}  // namespace
}  // namespace tavix
