#pragma once

#include <cstdint>
#include <span>

namespace tavix {

// The bits of the old Data Matrix symbols (ECC 000 to 140) are mixed with a fixed random sequence, so that equal ones
// make no regular pattern. Doing it again undoes it. For at most 47 * 47 bits, each 0 or 1.
void RandomizeLegacyBits(std::span<uint8_t> bits);

}  // namespace tavix
