#pragma once

#include <array>
#include <cstdint>

namespace tavix {

// Loops over one row of pixels that several codecs share. B, G, R, A are the bytes of a pixel in memory.

// Straight alpha to premultiplied, in place. Opaque rows cost one look.
void PremultiplyRow(uint8_t* bgra, int width);

bool IsOpaqueRow(const uint8_t* bgra, int width);

// B, G, R, A to R, G, B, A or back; `to` may be `from`.
void SwapRedAndBlue(const uint8_t* from, int width, uint8_t* to);

// Samples of 1, 2, 4 or 8 bits, the first in the highest bits, to one byte each.
void UnpackSamples(const uint8_t* packed, int bits, int width, uint8_t* samples);

// A pixel as the 32-bit word that lies in memory as B, G, R, A.
constexpr uint32_t Pixel(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255) {
  return uint32_t{alpha} << 24 | uint32_t{red} << 16 | uint32_t{green} << 8 | blue;
}

// Colours by index; what a file does not define is transparent.
using Palette = std::array<uint32_t, 256>;
void ExpandIndexes(const uint8_t* indexes, int width, const Palette& palette, uint32_t* pixels);

}  // namespace tavix
