/*
 * Answers questions about a time zone: its names, its offset, its daylight saving period and
 * conversions to and from UTC. The handle from TimeZone_get_CurrentTimeZone goes into the other
 * calls, except TimeZone_IsDaylightSavingTimeTD, which judges a time by a given period alone.
 */
#include "exports/marshalling.h"
#include "tavix/time_zone.h"
#include "values/time_zone.h"

using namespace tavix;

TavixHandle TimeZone_get_CurrentTimeZone(char** error) {
  return Export(error, [&] { return ObjectToPtr(TimeZone::CurrentTimeZone()); });
}
char* TimeZone_get_StandardName(TavixHandle zone, char** error) {
  return Export(error, [&] { return StringToPtr(RequireObject<TimeZone>(zone)->StandardName()); });
}
char* TimeZone_get_DaylightName(TavixHandle zone, char** error) {
  return Export(error, [&] { return StringToPtr(RequireObject<TimeZone>(zone)->DaylightName()); });
}
// The zone must be a real object, as RequireObject fails on handle 0. A time of 0 is no failure:
// it reads as the first moment of the calendar.
TavixHandle TimeZone_GetUtcOffset(TavixHandle zone, TavixHandle time, char** error) {
  return Export(error,
                [&] { return ValueToPtr(RequireObject<TimeZone>(zone)->GetUtcOffset(PtrToValue<DateTime>(time))); });
}
TavixHandle TimeZone_ToUniversalTime(TavixHandle zone, TavixHandle time, char** error) {
  return Export(error,
                [&] { return ValueToPtr(RequireObject<TimeZone>(zone)->ToUniversalTime(PtrToValue<DateTime>(time))); });
}
TavixHandle TimeZone_ToLocalTime(TavixHandle zone, TavixHandle time, char** error) {
  return Export(error,
                [&] { return ValueToPtr(RequireObject<TimeZone>(zone)->ToLocalTime(PtrToValue<DateTime>(time))); });
}
// Years outside 1 to 9999 fail.
TavixHandle TimeZone_GetDaylightChanges(TavixHandle zone, int32_t year, char** error) {
  return Export(error, [&] { return ObjectToPtr(RequireObject<TimeZone>(zone)->GetDaylightChanges(year)); });
}
uint8_t TimeZone_IsDaylightSavingTime(TavixHandle zone, TavixHandle time, char** error) {
  return Export(error, [&] { return RequireObject<TimeZone>(zone)->IsDaylightSavingTime(PtrToValue<DateTime>(time)); });
}
// Handle 0 for the period reads as an empty one, so the answer is then no.
uint8_t TimeZone_IsDaylightSavingTimeTD(TavixHandle time, TavixHandle daylight_changes, char** error) {
  return Export(error, [&] {
    return TimeZone::IsDaylightSavingTime(PtrToValue<DateTime>(time), PtrToValue<DaylightTime>(daylight_changes));
  });
}
