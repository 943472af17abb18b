#include "readers/location/bar_pattern.h"

namespace tavix {

BarPattern Reverse(const BarPattern& pattern) { return {pattern.rbegin(), pattern.rend()}; }

BarPattern DropFirstBar(const BarPattern& pattern) {
  BarPattern rest(pattern.begin() + 2, pattern.end());
  rest.front() = 0;
  return rest;
}

BarPattern AddQuietZones(const BarPattern& pattern, int leading, int trailing) {
  BarPattern wider = pattern;
  wider.front() += leading;
  wider.back() += trailing;
  return wider;
}

bool PatternSeenSet::Add(const BarPattern& pattern) {
  // 64 bits: two of the patterns of a scan practically never share them.
  uint64_t hash = pattern.size();
  for (size_t i = 1; i + 1 < pattern.size(); ++i) {
    hash = (hash ^ static_cast<uint32_t>(pattern[i])) * 0x9E3779B97F4A7C15;
    hash ^= hash >> 32;
  }
  return hashes_.insert(hash).second;
}

}  // namespace tavix
