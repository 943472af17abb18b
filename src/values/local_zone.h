#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace tavix {

// The system's time zone with its whole history, as the C library knows it: that is what the clock on the wall and all
// other programs show, while ICU brings time zones of its own, which are years older on many machines. All amounts are
// ticks, and local times are those of the zone's clocks.
class LocalZone {
 public:
  // Read from the system once, until Forget is called.
  static std::shared_ptr<const LocalZone> Current();
  static void Forget();

  // How far clocks are ahead of UTC, and how much of it is daylight saving time.
  struct Offset {
    int64_t Total = 0, Daylight = 0;
  };
  Offset AtUtc(int64_t ticks) const;
  // A local time that clocks skip counts as if they had not yet been moved. Of two moments that clocks show alike,
  // `first` chooses.
  Offset AtLocal(int64_t ticks, bool first) const;

  // Of today, without daylight saving time.
  int64_t BaseOffset() const { return base_offset_; }

  // The daylight saving time of a year: local times as clocks show them just before they are moved. A period that goes
  // on beyond the year begins or ends with it; one that lies around the turn of the year starts after its end.
  struct Period {
    int64_t Start = 0, End = 0, Delta = 0;
  };
  // All 0 for a year without.
  Period DaylightPeriod(int32_t year) const;

  // In the language of the locale; empty for daylight saving time in a zone that observes none.
  std::u16string Name(bool daylight, const std::string& locale) const;

 private:
  // A time without changes, from `Start` in UTC to the next one.
  struct Stretch {
    int64_t Start;
    tavix::LocalZone::Offset Offset;
  };
  using Stretches = std::vector<Stretch>;

  LocalZone();

  const Stretches& StretchesOf(int32_t year) const;
  Stretches FindStretches(int32_t year) const;

  int64_t base_offset_;
  std::string standard_abbreviation_, daylight_abbreviation_;
  mutable std::mutex mutex_;
  mutable std::map<int32_t, Stretches> years_;
};

}  // namespace tavix
