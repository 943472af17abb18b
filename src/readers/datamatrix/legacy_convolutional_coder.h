#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace tavix {

// A convolutional code of the old Data Matrix symbols: each step takes a few bits of data and writes some more, which
// depend on the steps before too.
struct LegacyCode {
  uint32_t Identifier;  // 19 bits that stand in front of the data, the first one highest
  int InputBits;        // a step
  int OutputBits;
  int RegisterLength;
  // For each input and output the places of the register that count, the newest one highest.
  std::array<std::array<uint16_t, 4>, 3> Taps;
  // For the decoder: how far it lowers or raises what it expects, and what a wrong bit costs where a right one earns 1.
  int ThresholdStep;
  int MismatchPenalty;
};

// ECC 050, 080, 100 and 140.
inline constexpr std::array<LegacyCode, 4> kLegacyCodes = {{
    {0b0111000000000111000,
     3,
     4,
     4,
     {{{0b1000, 0b0011, 0b0111, 0b1100}, {0b0001, 0b1101, 0b0100, 0b1110}, {0b0111, 0b0000, 0b1100, 0b1101}}},
     20,
     31},
    {0b0111000000111000111,
     2,
     3,
     12,
     {{{0b110111110010, 0b010111001110, 0b100001110000}, {0b000100010001, 0b100100101100, 0b111010010101}}},
     11,
     16},
    {0b0111000000111111111, 1, 2, 16, {{{0b1010011111100001, 0b1101101000010111}}}, 6, 8},
    {0b0111000111000111111,
     1,
     4,
     14,
     {{{0b10001001001011, 0b10011001111101, 0b11101101010111, 0b11101101011111}}},
     1,
     4},
}};

// The last bits of each input.
using LegacyRegisters = std::array<uint16_t, 3>;

// One step: takes the lowest InputBits of `input`, the first one highest, and returns OutputBits in the same way.
uint32_t EncodeLegacyStep(const LegacyCode& code, uint32_t input, LegacyRegisters& registers);

// The data bits that a received sequence stands for, bits as 0 and 1. A rest that fills no step is left out. Nothing
// when too many bits are wrong.
std::vector<uint8_t> DecodeLegacyBits(const LegacyCode& code, std::span<const uint8_t> received);

}  // namespace tavix
