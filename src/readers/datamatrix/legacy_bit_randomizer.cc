#include "readers/datamatrix/legacy_bit_randomizer.h"

#include <cstddef>
#include <string_view>

namespace tavix {
namespace {

// Hexadecimal digits, the highest bit first.
constexpr std::string_view kSequence =
    "05ffc73188a8839c64879f64b3e04d9c80293a90b38b9e9045bff5684b08cf44b8d44c5ba0ab72521ce4d274a4da8a08"
    "faa7c7dd0030a9e664abd58bed9c79f808d18bc622640b3343d080d444952e6f5e138d476206eb8082c941d5738a3023"
    "24e37fb2a80bed38424cd7b0ce98bde1d5e4c31d154acfd11f39261893fc19b22dabf26ea19fafd08a2ba056b0416d43"
    "a463f3aa7daf3557c2944a650b41deb8e23012279b662b345bb899e82871d0956b074d3c7ab3e529b3ba8ccc2de0c9c0"
    "22ec4cdef85807fc19f264e2c3e2d8b9fd67a0bcf52ec9497562822710f4196f49f7b38414eaebe12a31ab477d0829ac"
    "bb72fafa62b8c8d3868995fddfcc9cadf1d46c6423242a561f36ebb7d6ffda57f45079080";
static_assert(4 * kSequence.size() >= 47 * 47);

constexpr int ToNumber(char digit) { return digit <= '9' ? digit - '0' : digit - 'a' + 10; }

}  // namespace

void RandomizeLegacyBits(std::span<uint8_t> bits) {
  for (size_t i = 0; i < bits.size(); ++i) bits[i] ^= ToNumber(kSequence[i / 4]) >> (3 - i % 4) & 1;
}

}  // namespace tavix
