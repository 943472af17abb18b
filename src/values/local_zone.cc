#include "values/local_zone.h"

#include <unicode/locid.h>
#include <unicode/timezone.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <optional>

#include "base/utf.h"
#include "values/calendar.h"
#include "values/date_time.h"

namespace tavix {
namespace {

constexpr int64_t kTicksPerSecond = TimeSpan::TicksPerSecond;
constexpr int64_t kSecondsAt1970 = 62'135'596'800;

std::mutex local_zone_mutex;
std::shared_ptr<const LocalZone> local_zone;

// What the C library says of a moment, in seconds since 0001-01-01.
struct SystemTime {
  int64_t Offset = 0;
  bool IsDaylight = false;
  std::string Abbreviation;

  explicit SystemTime(int64_t seconds) {
    time_t time = seconds - kSecondsAt1970;
    tm parts;
    if (!localtime_r(&time, &parts)) return;
    Offset = parts.tm_gmtoff;
    IsDaylight = parts.tm_isdst > 0;
    Abbreviation = parts.tm_zone;
  }
  bool IsLike(const SystemTime& other) const { return Offset == other.Offset && IsDaylight == other.IsDaylight; }
};

int64_t StartOfYear(int32_t year) {
  return year > 9999 ? DateTime::MaxTicks + 1
                     : *DayOfDate(CalendarKind::Gregorian, {year, 1, 1}) * TimeSpan::TicksPerDay;
}

}  // namespace

std::shared_ptr<const LocalZone> LocalZone::Current() {
  std::lock_guard lock(local_zone_mutex);
  if (!local_zone) local_zone.reset(new LocalZone);
  return local_zone;
}

void LocalZone::Forget() {
  std::lock_guard lock(local_zone_mutex);
  local_zone.reset();
}

LocalZone::LocalZone() {
  tzset();
  DateTime now = DateTime::UtcNow();
  Offset offset = AtUtc(now.Ticks());
  base_offset_ = offset.Total - offset.Daylight;
  for (const Stretch& stretch : StretchesOf(now.Year())) {
    std::string& abbreviation = stretch.Offset.Daylight == 0 ? standard_abbreviation_ : daylight_abbreviation_;
    abbreviation = SystemTime(stretch.Start / kTicksPerSecond).Abbreviation;
  }
}

const LocalZone::Stretches& LocalZone::StretchesOf(int32_t year) const {
  std::lock_guard lock(mutex_);
  auto found = years_.find(year);
  return found != years_.end() ? found->second : years_.emplace(year, FindStretches(year)).first->second;
}

LocalZone::Stretches LocalZone::FindStretches(int32_t year) const {
  // Looks at every day, and within a day of change for the second.
  int64_t start = StartOfYear(year) / kTicksPerSecond, end = StartOfYear(year + 1) / kTicksPerSecond;
  constexpr int64_t kDay = 86400;
  std::vector<std::pair<int64_t, SystemTime>> found = {{start, SystemTime(start)}};
  for (int64_t day = start; day < end; day += kDay) {
    SystemTime next(std::min(day + kDay, end - 1));
    if (next.IsLike(found.back().second)) continue;
    int64_t before = day, after = std::min(day + kDay, end - 1);
    while (after - before > 1) {
      int64_t middle = before + (after - before) / 2;
      (SystemTime(middle).IsLike(found.back().second) ? before : after) = middle;
    }
    found.emplace_back(after, next);
  }

  // Standard time is what surrounds daylight saving time, also when it lies years back. Some countries call their
  // summer time the standard and turn clocks back for the winter: there it is the other way round.
  auto standard_beside = [&](size_t i) {
    std::optional<int64_t> standard;
    for (size_t neighbour : {i - 1, i + 1}) {
      if (neighbour >= found.size() || found[neighbour].second.IsDaylight) continue;
      standard = std::min(standard.value_or(INT64_MAX), found[neighbour].second.Offset);
    }
    for (int64_t time = found[i].first; !standard; time -= 30 * kDay) {
      SystemTime earlier(time);
      if (!earlier.IsDaylight || time < start - 20 * 366 * kDay) standard = earlier.Offset;
    }
    return *standard;
  };
  std::optional<int64_t> winter;
  for (size_t i = 0; i < found.size(); ++i) {
    if (found[i].second.IsDaylight && found[i].second.Offset < standard_beside(i)) winter = found[i].second.Offset;
  }
  Stretches stretches;
  for (size_t i = 0; i < found.size(); ++i) {
    const SystemTime& time = found[i].second;
    int64_t daylight = winter ? time.Offset - *winter : time.IsDaylight ? time.Offset - standard_beside(i) : 0;
    stretches.push_back(
        {found[i].first * kTicksPerSecond, {time.Offset * kTicksPerSecond, daylight * kTicksPerSecond}});
  }
  return stretches;
}

LocalZone::Offset LocalZone::AtUtc(int64_t ticks) const {
  ticks = DateTime::InRange(ticks);
  const Stretches& stretches = StretchesOf(DateTime(ticks, DateTime::Kind::Utc).Year());
  auto next = std::find_if(stretches.begin(), stretches.end(), [&](const Stretch& s) { return s.Start > ticks; });
  return (next - 1)->Offset;
}

LocalZone::Offset LocalZone::AtLocal(int64_t ticks, bool first) const {
  // Clocks never move twice within two days.
  Offset before = AtUtc(ticks - TimeSpan::TicksPerDay), after = AtUtc(ticks + TimeSpan::TicksPerDay);
  if (before.Total == after.Total) return AtUtc(ticks - before.Total);
  bool is_before = AtUtc(ticks - before.Total).Total == before.Total;
  bool is_after = AtUtc(ticks - after.Total).Total == after.Total;
  if (is_before && is_after) return first ? before : after;
  return is_after ? after : before;
}

LocalZone::Period LocalZone::DaylightPeriod(int32_t year) const {
  const Stretches& stretches = StretchesOf(year);
  std::optional<int64_t> start, end;
  int64_t delta = stretches[0].Offset.Daylight;
  for (size_t i = 1; i < stretches.size(); ++i) {
    const Offset &before = stretches[i - 1].Offset, &after = stretches[i].Offset;
    int64_t clock = stretches[i].Start + before.Total;
    if (before.Daylight == 0 && after.Daylight != 0 && !start) {
      start = clock;
      delta = after.Daylight;
    }
    if (before.Daylight != 0 && after.Daylight == 0 && !end) end = clock;
  }
  if (delta == 0) return {};
  // The hour by which clocks move lies outside the year, so that none of the year's own counts as shown twice.
  return {start.value_or(StartOfYear(year) - delta), end.value_or(DateTime::InRange(StartOfYear(year + 1) + delta)),
          delta};
}

std::u16string LocalZone::Name(bool daylight, const std::string& locale) const {
  const std::string& abbreviation = daylight ? daylight_abbreviation_ : standard_abbreviation_;
  if (abbreviation.empty()) return u"";
  icu::UnicodeString id, canonical_id, name;
  if (const char* setting = std::getenv("TZ")) {
    id = setting + (*setting == ':' ? 1 : 0);
  } else {
    std::unique_ptr<icu::TimeZone>(icu::TimeZone::detectHostTimeZone())->getID(id);
  }
  // A zone that the user has made up of rules has short names alone.
  UBool is_known = false;
  UErrorCode status = U_ZERO_ERROR;
  icu::TimeZone::getCanonicalID(id, canonical_id, is_known, status);
  if (U_FAILURE(status) || !is_known) return Utf8ToUtf16(abbreviation);
  std::unique_ptr<icu::TimeZone> zone(icu::TimeZone::createTimeZone(id));
  zone->getDisplayName(daylight, icu::TimeZone::LONG, icu::Locale(locale.c_str()), name);
  return std::u16string(name.getBuffer(), name.length());
}

}  // namespace tavix
