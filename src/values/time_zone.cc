/*
 * Converts between local and universal time with one base offset and one daylight period per year.
 * Both directions take the year's period from a cache that is filled on demand under the object's
 * own lock. A separate lock guards the shared object; a reset only lets go of it, so callers who
 * still hold it keep the old zone.
 */
#include "values/time_zone.h"

#include "base/exception.h"
#include "values/culture_info.h"
#include "values/value_failures.h"

namespace tavix {
namespace {

std::mutex current_mutex;
std::shared_ptr<TimeZone> current_zone;

// From `start` up to `end`, or around the turn of the year when it ends before it starts.
bool IsWithin(int64_t ticks, int64_t start, int64_t end) {
  return start <= end ? ticks >= start && ticks < end : ticks >= start || ticks < end;
}

// The stretch that clocks show twice.
bool IsRepeated(int64_t ticks, int64_t start, int64_t end, int64_t delta) {
  // Clocks go back at the end for a positive delta, at the start for a negative one.
  return delta > 0 ? ticks >= end - delta && ticks < end : ticks >= start && ticks < start - delta;
}

TimeSpan DaylightOffset(const DateTime& time, const DaylightTime& period) {
  if (time.GetKind() == DateTime::Kind::Utc || period.Delta.Ticks == 0) return {};
  // Daylight time begins at the reading after the jump: with Start 2:00 and a Delta of one hour,
  // 2:30 gets no daylight offset.
  int64_t start = period.Start.Add(period.Delta, "t").Ticks(), end = period.End.Ticks();
  if (!IsWithin(time.Ticks(), start, end)) return {};
  bool is_repeated = IsRepeated(time.Ticks(), start, end, period.Delta.Ticks);
  // A repeated reading counts as standard time unless its kind is LocalFirst.
  return is_repeated && time.GetKind() != DateTime::Kind::LocalFirst ? TimeSpan{} : period.Delta;
}

DateTime Moved(int64_t ticks, int64_t offset, DateTime::Kind kind) {
  // Near either end of the range the result stops at the limit instead of failing.
  int64_t sum = ticks + offset;
  return {sum < 0 ? 0 : sum > DateTime::MaxTicks ? DateTime::MaxTicks : sum, kind};
}

}  // namespace

std::shared_ptr<TimeZone> TimeZone::CurrentTimeZone() {
  std::lock_guard lock(current_mutex);
  if (!current_zone) current_zone.reset(new TimeZone);
  return current_zone;
}

void TimeZone::ResetTimeZone() {
  std::lock_guard lock(current_mutex);
  current_zone.reset();
}

TimeZone::TimeZone() : zone_(LocalZone::Current()) {
  std::string locale = CultureInfo::InstalledUICulture()->Locale();
  standard_name_ = zone_->Name(false, locale);
  daylight_name_ = zone_->Name(true, locale);
}

std::shared_ptr<DaylightTime> TimeZone::GetDaylightChanges(int32_t year) const {
  if (year < 1 || year > 9999) {
    throw ArgumentOutOfRangeException(KeyWithParameter("ArgumentOutOfRange_Range, 1, 9999", "year"));
  }
  std::lock_guard lock(mutex_);
  // A new entry is null until filled; if the lookup throws, the next call tries again.
  std::shared_ptr<DaylightTime>& period = periods_[year];
  if (!period) {
    LocalZone::Period found = zone_->DaylightPeriod(year);
    DateTime::Kind kind = found.Delta == 0 ? DateTime::Kind::Unspecified : DateTime::Kind::Local;
    period = std::make_shared<DaylightTime>(
        DaylightTime{DateTime(found.Start, kind), DateTime(found.End, kind), TimeSpan{found.Delta}});
  }
  return period;
}

TimeSpan TimeZone::GetUtcOffset(const DateTime& time) const {
  if (time.GetKind() == DateTime::Kind::Utc) return {};
  return TimeSpan{zone_->BaseOffset()} + DaylightOffset(time, *GetDaylightChanges(time.Year()));
}

DateTime TimeZone::ToUniversalTime(const DateTime& time) const {
  if (time.GetKind() == DateTime::Kind::Utc) return time;
  return Moved(time.Ticks(), -GetUtcOffset(time).Ticks, DateTime::Kind::Utc);
}

DateTime TimeZone::ToLocalTime(const DateTime& time) const {
  if (time.IsLocal()) return time;
  int64_t base = zone_->BaseOffset(), ticks = time.Ticks();
  std::shared_ptr<DaylightTime> period = GetDaylightChanges(time.Year());
  int64_t delta = period->Delta.Ticks;
  // Start is a reading of the standard clock, End one of the daylight clock, hence the extra
  // delta: with base and delta of one hour, 2:00 and 3:00 both become 1:00 universal time.
  int64_t start = period->Start.Ticks() - base, end = period->End.Ticks() - base - delta;
  if (delta == 0 || !IsWithin(ticks, start, end)) return Moved(ticks, base, DateTime::Kind::Local);
  // Without this mark DaylightOffset would take the reading for standard time on the way back.
  bool is_first = IsRepeated(ticks, start, end, delta);
  return Moved(ticks, base + delta, is_first ? DateTime::Kind::LocalFirst : DateTime::Kind::Local);
}

bool TimeZone::IsDaylightSavingTime(const DateTime& time) const {
  return IsDaylightSavingTime(time, *GetDaylightChanges(time.Year()));
}

bool TimeZone::IsDaylightSavingTime(const DateTime& time, const DaylightTime& period) {
  return DaylightOffset(time, period).Ticks != 0;
}

}  // namespace tavix
