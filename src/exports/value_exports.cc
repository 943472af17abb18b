/*
 * Does the hashing, number writing and rounding that the exported value kinds share. Both hash
 * functions start from one seed, mix in the components in order and then scramble the result.
 */
#include "exports/value_exports.h"

#include <bit>
#include <cmath>
#include <limits>
#include <random>

#include "base/utf.h"
#include "values/culture_info.h"

namespace tavix {
namespace {

uint32_t Mix(uint32_t hash, uint32_t component) {
  hash += component * 0xC2B2AE3Du;
  return std::rotl(hash, 17) * 0x27D4EB2Fu;
}

uint32_t Finish(uint32_t hash) {
  hash ^= hash >> 15;
  hash *= 0x85EBCA77u;
  hash ^= hash >> 13;
  hash *= 0xC2B2AE3Du;
  return hash ^ hash >> 16;
}

// Hashes differ from one process to the next, so that no caller comes to rely on them.
uint32_t Seed() {
  // Drawn once, at the first hash; a new seed per call would give equal values different hashes.
  static const uint32_t seed = std::random_device()();
  return seed;
}

int32_t ToInt(double whole) {
  // Both limits are exact as double, so the cast is reached only in range. NaN fails both
  // comparisons and gives the least int32_t.
  bool fits = whole >= std::numeric_limits<int32_t>::min() && whole <= std::numeric_limits<int32_t>::max();
  return fits ? static_cast<int32_t>(whole) : std::numeric_limits<int32_t>::min();
}

}  // namespace

int32_t HashComponents(std::initializer_list<int32_t> components) {
  uint32_t hash = Seed();
  for (int32_t component : components) hash = Mix(hash, static_cast<uint32_t>(component));
  return static_cast<int32_t>(Finish(hash));
}

int32_t HashComponents(std::initializer_list<float> components) {
  uint32_t hash = Seed();
  for (float component : components) {
    // NaN has many bit patterns and zero has two, so each group is folded into one before mixing.
    uint32_t bits = component != component ? 0x7F800000u : component == 0 ? 0 : std::bit_cast<uint32_t>(component);
    hash = Mix(hash, bits);
  }
  return static_cast<int32_t>(Finish(hash));
}

std::string NumberText(int32_t value) {
  return Utf16ToUtf8(NumberText(value, *CultureInfo::CurrentCulture()->NumberFormat()));
}
std::string NumberText(float value) {
  return Utf16ToUtf8(NumberText(value, *CultureInfo::CurrentCulture()->NumberFormat()));
}

int32_t CeilingToInt(float value) { return ToInt(std::ceil(double{value})); }
// Follows the rounding mode in force, by default to even: 2.5 gives 2, 3.5 gives 4.
int32_t RoundToInt(float value) { return ToInt(std::nearbyint(double{value})); }
int32_t TruncateToInt(float value) { return ToInt(std::trunc(double{value})); }

}  // namespace tavix
