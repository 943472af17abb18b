#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>

#include "values/date_time.h"
#include "values/local_zone.h"
#include "values/time_span.h"

namespace tavix {

// When clocks are moved in one year, as local times, and by how much; all zero for a year without.
struct DaylightTime {
  DateTime Start, End;
  TimeSpan Delta;
};

// The system's time zone as it was when a caller first asked. One offset holds for all years and one period of daylight
// saving time for each; DateTime converts by the zone's full history.
class TimeZone {
 public:
  // One object for all callers, until ResetTimeZone.
  static std::shared_ptr<TimeZone> CurrentTimeZone();
  static void ResetTimeZone();

  const std::u16string& StandardName() const { return standard_name_; }
  const std::u16string& DaylightName() const { return daylight_name_; }

  TimeSpan GetUtcOffset(const DateTime& time) const;
  DateTime ToUniversalTime(const DateTime& time) const;
  DateTime ToLocalTime(const DateTime& time) const;
  // The same object for the same year.
  std::shared_ptr<DaylightTime> GetDaylightChanges(int32_t year) const;
  bool IsDaylightSavingTime(const DateTime& time) const;
  static bool IsDaylightSavingTime(const DateTime& time, const DaylightTime& period);

 private:
  TimeZone();

  std::shared_ptr<const LocalZone> zone_;
  std::u16string standard_name_, daylight_name_;
  mutable std::mutex mutex_;
  mutable std::map<int32_t, std::shared_ptr<DaylightTime>> periods_;
};

}  // namespace tavix
