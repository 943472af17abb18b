#include "exports/value_exports.h"
#include "tavix/date_time.h"
#include "values/culture_info.h"
#include "values/date_time.h"

using namespace tavix;

namespace {

char* ToText(TavixHandle time, const char* format, char** error, const char* function = __builtin_FUNCTION()) {
  return Export(
      error,
      [&] {
        return StringToPtr(PtrToValue<DateTime>(time).ToString(PtrToString(format), *CultureInfo::CurrentCulture()));
      },
      function);
}

}  // namespace

TAVIX_ORDER_EXPORTS(DateTime, "Arg_MustBeDateTime")
TAVIX_TEST_EXPORT(DateTime_EqualsV, DateTime, a == b)

TavixHandle DateTime_CreateDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                                    int32_t second, int32_t millisecond, char** error) {
  return Export(error,
                [&] { return ValueToPtr(DateTime::FromParts(year, month, day, hour, minute, second, millisecond)); });
}
TAVIX_FACTORY_EXPORT(DateTime_get_Now, (char** error), DateTime::Now())
TAVIX_FACTORY_EXPORT(DateTime_get_UtcNow, (char** error), DateTime::UtcNow())
TAVIX_FACTORY_EXPORT(DateTime_get_Today, (char** error), DateTime::Now().Date())
TAVIX_FACTORY_EXPORT(DateTime_MinValue, (char** error), DateTime())
TAVIX_FACTORY_EXPORT(DateTime_MaxValue, (char** error), DateTime(DateTime::MaxTicks, DateTime::Kind::Unspecified))

// ---- Texts

char* DateTime_ToStringF(TavixHandle time, const char* format, char** error) { return ToText(time, format, error); }
char* DateTime_ToString(TavixHandle time, char** error) { return ToText(time, nullptr, error); }
char* DateTime_ToLongDateString(TavixHandle time, char** error) { return ToText(time, "D", error); }
char* DateTime_ToLongTimeString(TavixHandle time, char** error) { return ToText(time, "T", error); }
char* DateTime_ToShortDateString(TavixHandle time, char** error) { return ToText(time, "d", error); }
char* DateTime_ToShortTimeString(TavixHandle time, char** error) { return ToText(time, "t", error); }
IntPtrArray DateTime_GetDateTimeFormats(TavixHandle time, char** error) {
  return Export(error, [&] {
    return TextsToArray(PtrToValue<DateTime>(time).GetDateTimeFormats(*CultureInfo::CurrentCulture()));
  });
}
TAVIX_FACTORY_EXPORT(DateTime_Parse, (const char* text, char** error),
                     DateTime::Parse(PtrToString(text), *CultureInfo::CurrentCulture()))
TAVIX_FACTORY_EXPORT(DateTime_ParseExactSF, (const char* text, const char* format, char** error),
                     DateTime::ParseExact(PtrToString(text), PtrToString(format), *CultureInfo::CurrentCulture()))

// ---- Parts

TAVIX_VALUE_GETTER(DateTime, int32_t, Year, v.Year())
TAVIX_VALUE_GETTER(DateTime, int32_t, Month, v.Month())
TAVIX_VALUE_GETTER(DateTime, int32_t, Day, v.Day())
TAVIX_VALUE_GETTER(DateTime, int32_t, DayOfYear, v.DayOfYear())
TAVIX_VALUE_GETTER(DateTime, int32_t, DayOfWeek, v.DayOfWeek())
TAVIX_VALUE_GETTER(DateTime, int32_t, Hour, v.TimeOfDay().Hours())
TAVIX_VALUE_GETTER(DateTime, int32_t, Minute, v.TimeOfDay().Minutes())
TAVIX_VALUE_GETTER(DateTime, int32_t, Second, v.TimeOfDay().Seconds())
TAVIX_VALUE_GETTER(DateTime, int32_t, Millisecond, v.TimeOfDay().Milliseconds())
TAVIX_VALUE_GETTER(DateTime, int64_t, Ticks, v.Ticks())
TAVIX_VALUE_GETTER(DateTime, int32_t, Kind, v.KindNumber())
TAVIX_CONVERSION_EXPORT(DateTime_get_Date, DateTime, a.Date())
TAVIX_CONVERSION_EXPORT(DateTime_get_TimeOfDay, DateTime, a.TimeOfDay())

int32_t DateTime_DaysInMonth(int32_t year, int32_t month, char** error) {
  return Export(error, [&] { return DateTime::DaysInMonth(year, month); });
}
uint8_t DateTime_IsLeapYear(int32_t year, char** error) {
  return Export(error, [&] { return DateTime::IsLeapYear(year); });
}
int32_t DateTime_GetTypeCode(TavixHandle time, char** error) {
  return Export(error, [&] {
    PtrToValue<DateTime>(time);
    return 16;
  });
}

// ---- Arithmetic

TAVIX_BINARY_EXPORT(DateTime_Add, DateTime, TimeSpan, a.Add(b))
TAVIX_BINARY_EXPORT(DateTime_op_Addition, DateTime, TimeSpan, a.Add(b, "t"))
TAVIX_BINARY_EXPORT(DateTime_SubtractV, DateTime, TimeSpan, a.Subtract(b))
TAVIX_BINARY_EXPORT(DateTime_op_Subtraction, DateTime, TimeSpan, a.Subtract(b, "t"))
TAVIX_BINARY_EXPORT(DateTime_Subtract, DateTime, DateTime, TimeSpan{a.Ticks() - b.Ticks()})
TAVIX_BINARY_EXPORT(DateTime_op_SubtractionDD, DateTime, DateTime, TimeSpan{a.Ticks() - b.Ticks()})
TAVIX_CHANGE_EXPORT(DateTime_AddTicks, DateTime, int64_t, value.Add({number}))
TAVIX_CHANGE_EXPORT(DateTime_AddDays, DateTime, double, value.AddUnits(number, TimeSpan::TicksPerDay))
TAVIX_CHANGE_EXPORT(DateTime_AddHours, DateTime, double, value.AddUnits(number, TimeSpan::TicksPerHour))
TAVIX_CHANGE_EXPORT(DateTime_AddMinutes, DateTime, double, value.AddUnits(number, TimeSpan::TicksPerMinute))
TAVIX_CHANGE_EXPORT(DateTime_AddSeconds, DateTime, double, value.AddUnits(number, TimeSpan::TicksPerSecond))
TAVIX_CHANGE_EXPORT(DateTime_AddMilliseconds, DateTime, double, value.AddUnits(number, TimeSpan::TicksPerMillisecond))
TAVIX_CHANGE_EXPORT(DateTime_AddMonths, DateTime, int32_t, value.AddMonths(number))
TAVIX_CHANGE_EXPORT(DateTime_AddYears, DateTime, int32_t, value.AddYears(number))

// ---- Time zones and other ways to count

TAVIX_CONVERSION_EXPORT(DateTime_ToLocalTime, DateTime, a.ToLocalTime())
TAVIX_CONVERSION_EXPORT(DateTime_ToUniversalTime, DateTime, a.ToUniversalTime())
uint8_t DateTime_IsDaylightSavingTime(TavixHandle time, char** error) {
  return Export(error, [&] { return PtrToValue<DateTime>(time).IsDaylightSavingTime(); });
}

TAVIX_FACTORY_EXPORT(DateTime_FromFileTime, (int64_t file_time, char** error),
                     DateTime::FromFileTimeUtc(file_time).ToLocalTime())
TAVIX_FACTORY_EXPORT(DateTime_FromFileTimeUtc, (int64_t file_time, char** error), DateTime::FromFileTimeUtc(file_time))
TAVIX_FACTORY_EXPORT(DateTime_FromOADate, (double date, char** error), DateTime::FromOADate(date))
TAVIX_FACTORY_EXPORT(DateTime_FromBinary, (uint64_t, int64_t date_data, char** error), DateTime::FromBinary(date_data))
int64_t DateTime_ToFileTime(TavixHandle time, char** error) {
  return Export(error, [&] { return PtrToValue<DateTime>(time).ToFileTime(); });
}
int64_t DateTime_ToFileTimeUtc(TavixHandle time, char** error) {
  return Export(error, [&] { return PtrToValue<DateTime>(time).ToFileTimeUtc(); });
}
double DateTime_ToOADate(TavixHandle time, char** error) {
  return Export(error, [&] { return PtrToValue<DateTime>(time).ToOADate(); });
}
int64_t DateTime_ToBinary(TavixHandle time, char** error) {
  return Export(error, [&] { return PtrToValue<DateTime>(time).ToBinary(); });
}
