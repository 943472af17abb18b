/*
 * Lets C callers make time spans from parts, ticks, units or text, read and compare them,
 * calculate with them and write them out. Most functions come from the macros of value_exports.h:
 * these read the handles into values, evaluate one expression and, where the result is a value,
 * wrap it in a new handle. The work runs inside Export, through which a failure reaches the
 * caller's error argument.
 */
#include "exports/value_exports.h"
#include "tavix/time_span.h"
#include "values/culture_info.h"
#include "values/time_span.h"

using namespace tavix;

namespace {

// Fetched anew at each call, so Parse and both ToString functions follow the culture current at
// that moment.
std::shared_ptr<NumberFormat> CurrentNumbers() { return CultureInfo::CurrentCulture()->NumberFormat(); }

// Both numbers become double before the division, or the fraction would be lost: -54300000000
// ticks at 600000000 per minute give -90.5, not -90.
double InUnits(TimeSpan span, int64_t ticks_per_unit) {
  return static_cast<double>(span.Ticks) / static_cast<double>(ticks_per_unit);
}

// The default of `function` is evaluated where SpanToText is called, so Export gets the name of
// the exported function and not of this helper.
char* SpanToText(TavixHandle span, const char* format, char** error, const char* function = __builtin_FUNCTION()) {
  return Export(
      error, [&] { return StringToPtr(PtrToValue<TimeSpan>(span).ToString(PtrToString(format), *CurrentNumbers())); },
      function);
}

}  // namespace

// CompareTo fails with this key when the other handle names something that is no TimeSpan; for one
// that names nothing it returns 1.
TAVIX_ORDER_EXPORTS(TimeSpan, "Arg_MustBeTimeSpan")
TAVIX_TEST_EXPORT(TimeSpan_EqualsO, TimeSpan, a == b)

TavixHandle TimeSpan_CreateTimeSpan(int32_t days, int32_t hours, int32_t minutes, int32_t seconds, int32_t milliseconds,
                                    char** error) {
  // Parts may exceed their usual range or differ in sign, since they are summed: 25 hours become
  // 1.01:00:00.
  return Export(error, [&] { return ValueToPtr(TimeSpan::FromParts(days, hours, minutes, seconds, milliseconds)); });
}
TAVIX_FACTORY_EXPORT(TimeSpan_CreateTimeSpanT, (int64_t ticks, char** error), TimeSpan{ticks})
TAVIX_FACTORY_EXPORT(TimeSpan_FromTicks, (int64_t ticks, char** error), TimeSpan{ticks})
TAVIX_FACTORY_EXPORT(TimeSpan_Zero, (char** error), TimeSpan{})
TAVIX_FACTORY_EXPORT(TimeSpan_MinValue, (char** error), TimeSpan{INT64_MIN})
TAVIX_FACTORY_EXPORT(TimeSpan_MaxValue, (char** error), TimeSpan{INT64_MAX})

// What exists for each unit of time.
#define TAVIX_TIME_UNIT(Unit)                                                \
  int64_t TimeSpan_TicksPer##Unit(char** error) {                            \
    return Export(error, [&] { return TimeSpan::TicksPer##Unit; });          \
  }                                                                          \
  TAVIX_FACTORY_EXPORT(TimeSpan_From##Unit##s, (double value, char** error), \
                       TimeSpan::FromUnits(value, TimeSpan::TicksPer##Unit)) \
  TAVIX_VALUE_GETTER(TimeSpan, int32_t, Unit##s, v.Unit##s())
TAVIX_TIME_UNIT(Day)
TAVIX_TIME_UNIT(Hour)
TAVIX_TIME_UNIT(Minute)
TAVIX_TIME_UNIT(Second)
TAVIX_TIME_UNIT(Millisecond)

TAVIX_VALUE_GETTER(TimeSpan, int64_t, Ticks, v.Ticks)
TAVIX_VALUE_GETTER(TimeSpan, double, TotalDays, InUnits(v, TimeSpan::TicksPerDay))
TAVIX_VALUE_GETTER(TimeSpan, double, TotalHours, InUnits(v, TimeSpan::TicksPerHour))
TAVIX_VALUE_GETTER(TimeSpan, double, TotalMinutes, InUnits(v, TimeSpan::TicksPerMinute))
TAVIX_VALUE_GETTER(TimeSpan, double, TotalSeconds, InUnits(v, TimeSpan::TicksPerSecond))
TAVIX_VALUE_GETTER(TimeSpan, double, TotalMilliseconds, v.TotalMilliseconds())

TAVIX_BINARY_EXPORT(TimeSpan_Add, TimeSpan, TimeSpan, a + b)
TAVIX_BINARY_EXPORT(TimeSpan_op_Addition, TimeSpan, TimeSpan, a + b)
TAVIX_BINARY_EXPORT(TimeSpan_Subtract, TimeSpan, TimeSpan, a - b)
TAVIX_BINARY_EXPORT(TimeSpan_op_Subtraction, TimeSpan, TimeSpan, a - b)
TAVIX_CONVERSION_EXPORT(TimeSpan_Negate, TimeSpan, -a)
TAVIX_CONVERSION_EXPORT(TimeSpan_op_UnaryNegation, TimeSpan, -a)
TAVIX_CONVERSION_EXPORT(TimeSpan_Duration, TimeSpan, a.Duration())

TAVIX_FACTORY_EXPORT(TimeSpan_Parse, (const char* text, char** error),
                     TimeSpan::Parse(PtrToString(text), *CurrentNumbers()))
char* TimeSpan_ToString(TavixHandle span, char** error) { return SpanToText(span, nullptr, error); }
char* TimeSpan_ToStringF(TavixHandle span, const char* format, char** error) { return SpanToText(span, format, error); }
