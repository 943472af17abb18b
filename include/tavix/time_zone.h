/* The system's time zone. It counts with one offset from UTC for all years; the functions of date_time.h know when the
 * zone changed its own. */
#ifndef TAVIX_TIME_ZONE_H_
#define TAVIX_TIME_ZONE_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

TAVIX_API TavixHandle TimeZone_get_CurrentTimeZone(char** error);

/* In the user's language; the second is empty in a zone without daylight saving time. */
TAVIX_API char* TimeZone_get_StandardName(TavixHandle zone, char** error);
TAVIX_API char* TimeZone_get_DaylightName(TavixHandle zone, char** error);

/* How far the local time is ahead of UTC, as a time span; zero for a time that is UTC itself. */
TAVIX_API TavixHandle TimeZone_GetUtcOffset(TavixHandle zone, TavixHandle time, char** error);

TAVIX_API TavixHandle TimeZone_ToUniversalTime(TavixHandle zone, TavixHandle time, char** error);
TAVIX_API TavixHandle TimeZone_ToLocalTime(TavixHandle zone, TavixHandle time, char** error);

/* When clocks are moved in that year, for TimeZone_IsDaylightSavingTimeTD. What it holds is reached by name
 * (members.h). */
TAVIX_API TavixHandle TimeZone_GetDaylightChanges(TavixHandle zone, int32_t year, char** error);

TAVIX_API uint8_t TimeZone_IsDaylightSavingTime(TavixHandle zone, TavixHandle time, char** error);
TAVIX_API uint8_t TimeZone_IsDaylightSavingTimeTD(TavixHandle time, TavixHandle daylight_changes, char** error);

#ifdef __cplusplus
}
#endif

#endif
