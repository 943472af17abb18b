/*
 * Checks conversions, names and daylight saving periods by moving the process through several time
 * zones. MoveTo sets the zone and refreshes zone_, so it comes before the calls that depend on
 * either. Times go in and out as text to the minute, and the DateTime functions are checked beside
 * those of the zone because both must agree.
 */
#include <gmock/gmock.h>

#include <cstdlib>

#include "exports/call_test_helpers.h"
#include "tavix/culture_info.h"
#include "tavix/date_time.h"
#include "tavix/time_span.h"
#include "tavix/time_zone.h"

namespace tavix {
namespace {

using ::testing::StartsWith;

// The system lies in another time zone for the length of a test.
class TimeZoneExports : public ::testing::Test {
 protected:
  // The order matters: the cache is cleared after TZ changes and before the zone is fetched, so
  // that zone_ is not one remembered from the former setting.
  void MoveTo(const char* zone) {
    setenv("TZ", zone, 1);
    CultureInfo_ClearCachedData(CultureInfo_get_InvariantCulture(NoError()), NoError());
    zone_ = TimeZone_get_CurrentTimeZone(NoError());
  }
  // TZ belongs to the whole process and outlasts a test, so each test ends in UTC and leaves no
  // foreign zone to the next.
  void TearDown() override { MoveTo("UTC"); }

  TavixHandle zone_ = 0;
};

// The text carries no zone, so the result is unspecified: the function that receives it decides
// whether it counts as UTC or as local.
TavixHandle Read(const char* text) { return DateTime_ParseExactSF(text, "yyyy-MM-dd HH:mm", NoError()); }
std::string MinuteText(TavixHandle time) { return Take(DateTime_ToStringF(time, "yyyy-MM-dd HH:mm", NoError())); }

// Both ways of converting must agree, also in the hours around a change of clocks.
TEST_F(TimeZoneExports, ConvertThereAndBack) {
  struct Case {
    const char *zone, *utc, *local;
    bool daylight;
  };
  // In spring one minute of UTC takes Berlin from 01:59 to 03:00. In autumn 00:30 and 01:30 UTC
  // both show 02:30, once with daylight saving time and once without. Sydney has its summer in
  // January, and the last case gives its rules in TZ itself instead of a zone name.
  for (const Case& c : {Case{"Europe/Berlin", "2026-03-29 00:59", "2026-03-29 01:59", false},
                        {"Europe/Berlin", "2026-03-29 01:00", "2026-03-29 03:00", true},
                        {"Europe/Berlin", "2026-10-25 00:30", "2026-10-25 02:30", true},  // the same hour on the clock
                        {"Europe/Berlin", "2026-10-25 01:30", "2026-10-25 02:30", false},
                        {"America/New_York", "2026-01-01 04:59", "2025-12-31 23:59", false},
                        {"Australia/Sydney", "2026-01-15 00:00", "2026-01-15 11:00", true},
                        {"Australia/Sydney", "2026-04-04 15:30", "2026-04-05 02:30", true},
                        {"Australia/Sydney", "2026-04-04 16:30", "2026-04-05 02:30", false},
                        {"Asia/Kolkata", "2026-07-01 00:00", "2026-07-01 05:30", false},
                        {"Europe/Dublin", "2026-01-01 00:00", "2026-01-01 00:00", false},  // winter is the exception
                        {"Europe/Dublin", "2026-07-01 00:00", "2026-07-01 01:00", true},
                        {"CET-1CEST,M3.5.0,M10.5.0/3", "2026-07-01 00:00", "2026-07-01 02:00", true}}) {
    MoveTo(c.zone);
    TavixHandle utc = Read(c.utc);
    for (TavixHandle local : {DateTime_ToLocalTime(utc, NoError()), TimeZone_ToLocalTime(zone_, utc, NoError())}) {
      EXPECT_EQ(MinuteText(local), c.local) << c.utc;
      // Kind 2 marks a local time; 1, expected further down, marks UTC.
      EXPECT_EQ(DateTime_get_Kind(local, NoError()), 2);
      EXPECT_EQ(DateTime_IsDaylightSavingTime(local, NoError()), c.daylight) << c.utc;
      EXPECT_EQ(TimeZone_IsDaylightSavingTime(zone_, local, NoError()), c.daylight) << c.utc;
      // In the repeated hour the clock shows 02:30 for two moments, so the way back works only if
      // the value itself remembers which one it was.
      EXPECT_EQ(MinuteText(DateTime_ToUniversalTime(local, NoError())), c.utc);
      EXPECT_EQ(MinuteText(TimeZone_ToUniversalTime(zone_, local, NoError())), c.utc);
      // The binary form must carry that distinction too, or the second 02:30 would come back an
      // hour off.
      TavixHandle unpacked = DateTime_FromBinary(0, DateTime_ToBinary(local, NoError()), NoError());
      EXPECT_EQ(MinuteText(DateTime_ToUniversalTime(unpacked, NoError())), c.utc);
    }
  }
}

TEST_F(TimeZoneExports, KeepTheRangeAndSkippedHours) {
  MoveTo("Europe/Berlin");
  // The clock jumps from 02:00 to 03:00 that night, so 02:30 never occurs; it is converted with
  // the winter offset of one hour.
  EXPECT_EQ(MinuteText(DateTime_ToUniversalTime(Read("2026-03-29 02:30"), NoError())), "2026-03-29 01:30");
  // Handle 0 is the first moment there is. Taking off Berlin's offset would go below it, so the
  // result stays at tick 0 but is marked as UTC.
  for (TavixHandle utc : {DateTime_ToUniversalTime(0, NoError()), TimeZone_ToUniversalTime(zone_, 0, NoError())}) {
    EXPECT_EQ(DateTime_get_Ticks(utc, NoError()), 0);
    EXPECT_EQ(DateTime_get_Kind(utc, NoError()), 1);
  }
  TavixHandle last = DateTime_MaxValue(NoError());
  // Adding the offset would pass the end of the year 9999, so the last moment is kept.
  EXPECT_EQ(MinuteText(DateTime_ToLocalTime(last, NoError())), "9999-12-31 23:59");
  EXPECT_EQ(MinuteText(TimeZone_ToLocalTime(zone_, last, NoError())), "9999-12-31 23:59");
  // An unspecified time is local for one and UTC for the other.
  TavixHandle summer = Read("2026-07-01 12:00");
  // Noon taken as local summer time is 10:00 UTC, so the two results lie two hours of 36000000000
  // ticks apart.
  EXPECT_EQ(DateTime_ToFileTimeUtc(summer, NoError()) - DateTime_ToFileTime(summer, NoError()), 2 * 36000000000);
  EXPECT_EQ(Take(DateTime_ToStringF(DateTime_Parse("2026-07-01T12:00:00Z", NoError()), "o", NoError())),
            "2026-07-01T14:00:00.0000000+02:00");
}

TEST_F(TimeZoneExports, TellNamesAndPeriods) {
  MoveTo("Europe/Berlin");
  EXPECT_EQ(Take(TimeZone_get_StandardName(zone_, NoError())), "Central European Standard Time");
  EXPECT_EQ(Take(TimeZone_get_DaylightName(zone_, NoError())), "Central European Summer Time");
  EXPECT_EQ(Take(TimeSpan_ToString(TimeZone_GetUtcOffset(zone_, Read("2026-07-01 00:00"), NoError()), NoError())),
            "02:00:00");
  TavixHandle summer = TimeZone_GetDaylightChanges(zone_, 2026, NoError());
  EXPECT_TRUE(TimeZone_IsDaylightSavingTimeTD(Read("2026-07-01 00:00"), summer, NoError()));
  EXPECT_FALSE(TimeZone_IsDaylightSavingTimeTD(Read("2026-07-01 00:00"), 0, NoError()));
  // The rules of the year in question count: Berlin had no summer time in 1975.
  EXPECT_FALSE(TimeZone_IsDaylightSavingTime(zone_, Read("1975-07-01 00:00"), NoError()));

  // A year that is daylight saving time from one end to the other.
  MoveTo("America/New_York");
  for (const char* time : {"1943-01-01 00:00", "1943-12-31 23:59"}) {
    EXPECT_TRUE(TimeZone_IsDaylightSavingTime(zone_, Read(time), NoError())) << time;
  }

  MoveTo("AEST-10AEDT,M10.1.0,M4.1.0/3");
  // A zone given as a rule has no long names, so the abbreviation from TZ is returned.
  EXPECT_EQ(Take(TimeZone_get_DaylightName(zone_, NoError())), "AEDT");
  MoveTo("Asia/Kolkata");
  EXPECT_EQ(Take(TimeZone_get_DaylightName(zone_, NoError())), "");
  // The years just outside both ends of the range.
  for (int year : {0, 10000}) {
    EXPECT_THAT(FailureOf([&](char** e) { TimeZone_GetDaylightChanges(zone_, year, e); }),
                StartsWith("ArgumentOutOfRange_Range, 1, 9999 Arg_ParamName_Name, year:"));
  }
  // The zone handle causes this failure; a time of 0 is accepted.
  EXPECT_THAT(FailureOf([](char** e) { TimeZone_GetUtcOffset(0, 0, e); }), StartsWith("Arg_NullReferenceException:"));
}

}  // namespace
}  // namespace tavix
