/* Lengths of time, also below zero, in ticks of 100 nanoseconds. */
#ifndef TAVIX_TIME_SPAN_H_
#define TAVIX_TIME_SPAN_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Only the sum of the parts counts: 25 hours are a day and an hour. */
TAVIX_API TavixHandle TimeSpan_CreateTimeSpan(int32_t days, int32_t hours, int32_t minutes, int32_t seconds,
                                              int32_t milliseconds, char** error);
TAVIX_API TavixHandle TimeSpan_CreateTimeSpanT(int64_t ticks, char** error);
TAVIX_API TavixHandle TimeSpan_FromTicks(int64_t ticks, char** error);
TAVIX_API TavixHandle TimeSpan_FromDays(double value, char** error);
TAVIX_API TavixHandle TimeSpan_FromHours(double value, char** error);
TAVIX_API TavixHandle TimeSpan_FromMinutes(double value, char** error);
TAVIX_API TavixHandle TimeSpan_FromSeconds(double value, char** error);
TAVIX_API TavixHandle TimeSpan_FromMilliseconds(double value, char** error);
TAVIX_API TavixHandle TimeSpan_Zero(char** error);
TAVIX_API TavixHandle TimeSpan_MinValue(char** error);
TAVIX_API TavixHandle TimeSpan_MaxValue(char** error);

/* "1.02:03:04.5" is a day, 2 hours, 3 minutes, 4 seconds and a half; "5" is 5 days. With a "-" in front it is negative.
 * The decimal separator of the thread's culture is read as well. */
TAVIX_API TavixHandle TimeSpan_Parse(const char* text, char** error);

/* 1.02:03:04.5000000; no days and no fraction where these are 0. */
TAVIX_API char* TimeSpan_ToString(TavixHandle span, char** error);

/* "c", "t", "T": as above. "g": 1:2:03:04.5, "G": 1:02:03:04.5000000, both with the decimal separator of the thread's
 * culture. Anything longer is a pattern of d, h, m, s (repeat a letter for leading zeros), f to fffffff for digits of a
 * second, and F for the same without zeros at the end. All else in it is quoted: "hh':'mm", "hh\:mm". */
TAVIX_API char* TimeSpan_ToStringF(TavixHandle span, const char* format, char** error);

/* What a clock shows: hours below 24, minutes below 60. Of a negative span all parts are negative or 0. */
TAVIX_API int32_t TimeSpan_get_Days(TavixHandle span, char** error);
TAVIX_API int32_t TimeSpan_get_Hours(TavixHandle span, char** error);
TAVIX_API int32_t TimeSpan_get_Minutes(TavixHandle span, char** error);
TAVIX_API int32_t TimeSpan_get_Seconds(TavixHandle span, char** error);
TAVIX_API int32_t TimeSpan_get_Milliseconds(TavixHandle span, char** error);

/* The whole span in one unit. */
TAVIX_API int64_t TimeSpan_get_Ticks(TavixHandle span, char** error);
TAVIX_API double TimeSpan_get_TotalDays(TavixHandle span, char** error);
TAVIX_API double TimeSpan_get_TotalHours(TavixHandle span, char** error);
TAVIX_API double TimeSpan_get_TotalMinutes(TavixHandle span, char** error);
TAVIX_API double TimeSpan_get_TotalSeconds(TavixHandle span, char** error);
TAVIX_API double TimeSpan_get_TotalMilliseconds(TavixHandle span, char** error);

TAVIX_API int64_t TimeSpan_TicksPerDay(char** error);
TAVIX_API int64_t TimeSpan_TicksPerHour(char** error);
TAVIX_API int64_t TimeSpan_TicksPerMinute(char** error);
TAVIX_API int64_t TimeSpan_TicksPerSecond(char** error);
TAVIX_API int64_t TimeSpan_TicksPerMillisecond(char** error);

/* These fail when the result is too long to be held. */
TAVIX_API TavixHandle TimeSpan_Add(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle TimeSpan_op_Addition(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle TimeSpan_Subtract(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle TimeSpan_op_Subtraction(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle TimeSpan_Negate(TavixHandle span, char** error);
TAVIX_API TavixHandle TimeSpan_op_UnaryNegation(TavixHandle span, char** error);

/* Without its sign. */
TAVIX_API TavixHandle TimeSpan_Duration(TavixHandle span, char** error);

/* 1 when the first is longer, -1 when it is shorter, else 0. CompareTo takes any handle: 1 for one that names nothing,
 * and a failure for anything but a time span. */
TAVIX_API int32_t TimeSpan_Compare(TavixHandle a, TavixHandle b, char** error);
TAVIX_API int32_t TimeSpan_CompareToV(TavixHandle a, TavixHandle b, char** error);
TAVIX_API int32_t TimeSpan_CompareTo(TavixHandle span, TavixHandle other, char** error);

/* Equals takes any handle and is false for anything but a time span. */
TAVIX_API uint8_t TimeSpan_Equals(TavixHandle span, TavixHandle other, char** error);
TAVIX_API uint8_t TimeSpan_EqualsO(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_EqualsTT(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_op_Inequality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_op_LessThan(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_op_LessThanOrEqual(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_op_GreaterThan(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t TimeSpan_op_GreaterThanOrEqual(TavixHandle a, TavixHandle b, char** error);
TAVIX_API int32_t TimeSpan_GetHashCode(TavixHandle span, char** error);

#ifdef __cplusplus
}
#endif

#endif
