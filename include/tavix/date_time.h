/* Dates and times, from 0001-01-01 to 9999-12-31 by the Gregorian calendar, in ticks of 100 nanoseconds.
 *
 * A value knows its kind: 0 unspecified, 1 UTC, 2 local time of the system's zone. Comparisons and differences look at
 * date and time alone, whatever the kind. 0 in place of a handle reads as 0001-01-01 00:00.
 * Texts are written and read by the culture of the calling thread (culture_info.h). */
#ifndef TAVIX_DATE_TIME_H_
#define TAVIX_DATE_TIME_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

TAVIX_API TavixHandle DateTime_CreateDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                                              int32_t second, int32_t millisecond, char** error);
TAVIX_API TavixHandle DateTime_get_Now(char** error);
TAVIX_API TavixHandle DateTime_get_UtcNow(char** error);
TAVIX_API TavixHandle DateTime_get_Today(char** error);
TAVIX_API TavixHandle DateTime_MinValue(char** error);
TAVIX_API TavixHandle DateTime_MaxValue(char** error);

/* ---- Texts */

/* A format is one letter
 *   d short date, D long date, t short time, T long time; f: D and t, F: D and T, g: d and t, G: d and T (the default)
 *   m M month and day, y Y year and month, U as F but in UTC
 * and the same in every culture
 *   o O 2026-12-31T15:04:05.1234567, s the same without the fraction, u 2026-12-31 15:04:05Z
 *   r R Thu, 31 Dec 2026 15:04:05 GMT
 * or a pattern of
 *   yy yyyy year, M MM month, MMM MMMM its name, d dd day, ddd dddd weekday, g era
 *   H HH hour, h hh hour of 12, t tt half of the day, m mm minute, s ss second
 *   f to fffffff digits of a second, F to FFFFFFF the same without zeros at the end
 *   z zz zzz offset from UTC, K the same for local time and "Z" for UTC
 *   : and / the culture's separators, 'text' "text" \c what stands for itself
 * A "%" before a single letter makes a pattern of it. Numbers are written in the digits of the culture. */
TAVIX_API char* DateTime_ToString(TavixHandle time, char** error);
TAVIX_API char* DateTime_ToStringF(TavixHandle time, const char* format, char** error);
TAVIX_API char* DateTime_ToLongDateString(TavixHandle time, char** error);
TAVIX_API char* DateTime_ToLongTimeString(TavixHandle time, char** error);
TAVIX_API char* DateTime_ToShortDateString(TavixHandle time, char** error);
TAVIX_API char* DateTime_ToShortTimeString(TavixHandle time, char** error);

/* In every pattern that the culture has for each of the letters. */
TAVIX_API IntPtrArray DateTime_GetDateTimeFormats(TavixHandle time, char** error);

/* Reads the formats above, and dates and times alone. What is missing is taken from today, or is the first. A text that
 * names its offset from UTC gives that moment in local time. */
TAVIX_API TavixHandle DateTime_Parse(const char* text, char** error);

/* Reads a text of this one format. */
TAVIX_API TavixHandle DateTime_ParseExactSF(const char* text, const char* format, char** error);

/* ---- Parts */

TAVIX_API int32_t DateTime_get_Year(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_Month(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_Day(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_DayOfYear(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_DayOfWeek(TavixHandle time, char** error); /* 0 is Sunday */
TAVIX_API int32_t DateTime_get_Hour(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_Minute(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_Second(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_Millisecond(TavixHandle time, char** error);
TAVIX_API int64_t DateTime_get_Ticks(TavixHandle time, char** error);
TAVIX_API int32_t DateTime_get_Kind(TavixHandle time, char** error);
TAVIX_API TavixHandle DateTime_get_Date(TavixHandle time, char** error);
TAVIX_API TavixHandle DateTime_get_TimeOfDay(TavixHandle time, char** error); /* a time span */
TAVIX_API int32_t DateTime_DaysInMonth(int32_t year, int32_t month, char** error);
TAVIX_API uint8_t DateTime_IsLeapYear(int32_t year, char** error);

/* Always 16, for callers that ask values of several kinds. */
TAVIX_API int32_t DateTime_GetTypeCode(TavixHandle time, char** error);

/* ---- Arithmetic. The kind stays; a result outside the range fails. */

TAVIX_API TavixHandle DateTime_Add(TavixHandle time, TavixHandle span, char** error);
TAVIX_API TavixHandle DateTime_op_Addition(TavixHandle time, TavixHandle span, char** error);
TAVIX_API TavixHandle DateTime_SubtractV(TavixHandle time, TavixHandle span, char** error);
TAVIX_API TavixHandle DateTime_op_Subtraction(TavixHandle time, TavixHandle span, char** error);
TAVIX_API TavixHandle DateTime_AddTicks(TavixHandle time, int64_t value, char** error);
TAVIX_API TavixHandle DateTime_AddDays(TavixHandle time, double value, char** error);
TAVIX_API TavixHandle DateTime_AddHours(TavixHandle time, double value, char** error);
TAVIX_API TavixHandle DateTime_AddMinutes(TavixHandle time, double value, char** error);
TAVIX_API TavixHandle DateTime_AddSeconds(TavixHandle time, double value, char** error);
TAVIX_API TavixHandle DateTime_AddMilliseconds(TavixHandle time, double value, char** error);

/* The 31st becomes the last day of a shorter month. */
TAVIX_API TavixHandle DateTime_AddMonths(TavixHandle time, int32_t months, char** error);
TAVIX_API TavixHandle DateTime_AddYears(TavixHandle time, int32_t years, char** error);

/* The time span from the second to the first. */
TAVIX_API TavixHandle DateTime_Subtract(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle DateTime_op_SubtractionDD(TavixHandle a, TavixHandle b, char** error);

/* ---- Comparisons */

/* 1 when the first is later, -1 when it is earlier, else 0. CompareTo takes any handle: 1 for one that names nothing,
 * and a failure for anything but a date. */
TAVIX_API int32_t DateTime_Compare(TavixHandle a, TavixHandle b, char** error);
TAVIX_API int32_t DateTime_CompareToV(TavixHandle a, TavixHandle b, char** error);
TAVIX_API int32_t DateTime_CompareTo(TavixHandle time, TavixHandle other, char** error);

/* Equals takes any handle and is false for anything but a date. */
TAVIX_API uint8_t DateTime_Equals(TavixHandle time, TavixHandle other, char** error);
TAVIX_API uint8_t DateTime_EqualsV(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_EqualsTT(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_op_Inequality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_op_LessThan(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_op_LessThanOrEqual(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_op_GreaterThan(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t DateTime_op_GreaterThanOrEqual(TavixHandle a, TavixHandle b, char** error);
TAVIX_API int32_t DateTime_GetHashCode(TavixHandle time, char** error);

/* ---- Time zones. An unspecified value counts as UTC when it becomes local, and as local when it becomes UTC. */

TAVIX_API TavixHandle DateTime_ToLocalTime(TavixHandle time, char** error);
TAVIX_API TavixHandle DateTime_ToUniversalTime(TavixHandle time, char** error);
TAVIX_API uint8_t DateTime_IsDaylightSavingTime(TavixHandle time, char** error);

/* ---- Other ways to count */

/* Windows file times: ticks since 1601-01-01 UTC. ToFileTime takes an unspecified value for local, ToFileTimeUtc for
 * UTC. */
TAVIX_API TavixHandle DateTime_FromFileTime(int64_t file_time, char** error);
TAVIX_API TavixHandle DateTime_FromFileTimeUtc(int64_t file_time, char** error);
TAVIX_API int64_t DateTime_ToFileTime(TavixHandle time, char** error);
TAVIX_API int64_t DateTime_ToFileTimeUtc(TavixHandle time, char** error);

/* Days since 1899-12-30, as spreadsheets count them. */
TAVIX_API TavixHandle DateTime_FromOADate(double date, char** error);
TAVIX_API double DateTime_ToOADate(TavixHandle time, char** error);

/* Date, time and kind in one number, to be stored. A local time comes back as the same moment, also in another zone.
 * The first argument of FromBinary plays no part; 0 will do. */
TAVIX_API TavixHandle DateTime_FromBinary(uint64_t unused, int64_t date_data, char** error);
TAVIX_API int64_t DateTime_ToBinary(TavixHandle time, char** error);

#ifdef __cplusplus
}
#endif

#endif
