#include "exports/value_exports.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <limits>
#include <random>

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
  static const uint32_t seed = std::random_device()();
  return seed;
}

int32_t ToInt(double whole) {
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
    uint32_t bits = component != component ? 0x7F800000u : component == 0 ? 0 : std::bit_cast<uint32_t>(component);
    hash = Mix(hash, bits);
  }
  return static_cast<int32_t>(Finish(hash));
}

std::string NumberText(int32_t value) { return std::to_string(value); }

std::string NumberText(float value) {
  if (std::isnan(value)) return "NaN";
  std::string sign = std::signbit(value) ? "-" : "";
  if (std::isinf(value)) return sign + "Infinity";
  if (value == 0) return sign + "0";

  // "d.ddde+xx", the shortest that reads back
  char buffer[32];
  std::string_view text(
      buffer,
      std::to_chars(buffer, buffer + sizeof buffer, std::fabs(value), std::chars_format::scientific).ptr - buffer);
  size_t e = text.find('e');
  std::string digits(1, text[0]);
  if (e > 1) digits += text.substr(2, e - 2);
  int exponent = std::stoi(std::string(text.substr(e + 1)));  // of the first digit

  if (exponent > 8 || exponent < -4) {
    std::string result = sign + digits[0];
    if (digits.size() > 1) result += "." + digits.substr(1);
    std::string magnitude = std::to_string(std::abs(exponent));
    return result + (exponent < 0 ? "E-" : "E+") + (magnitude.size() < 2 ? "0" : "") + magnitude;
  }
  if (exponent < 0) return sign + "0." + std::string(-exponent - 1, '0') + digits;
  size_t whole = static_cast<size_t>(exponent) + 1;
  if (digits.size() <= whole) return sign + digits + std::string(whole - digits.size(), '0');
  return sign + digits.substr(0, whole) + "." + digits.substr(whole);
}

int32_t CeilingToInt(float value) { return ToInt(std::ceil(double{value})); }
int32_t RoundToInt(float value) { return ToInt(std::nearbyint(double{value})); }
int32_t TruncateToInt(float value) { return ToInt(std::trunc(double{value})); }

}  // namespace tavix
