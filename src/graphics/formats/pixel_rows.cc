#include "graphics/formats/pixel_rows.h"

#include <cstring>

namespace tavix {

bool IsOpaqueRow(const uint8_t* bgra, int width) {
  uint8_t alpha = 255;
  for (int x = 0; x < width; ++x) alpha &= bgra[size_t{4} * x + 3];
  return alpha == 255;
}

void PremultiplyRow(uint8_t* bgra, int width) {
  if (IsOpaqueRow(bgra, width)) return;
  for (uint8_t* pixel = bgra; pixel != bgra + size_t{4} * width; pixel += 4) {
    uint32_t alpha = pixel[3];
    for (int i = 0; i < 3; ++i) pixel[i] = static_cast<uint8_t>((pixel[i] * alpha + 127) / 255);
  }
}

void SwapRedAndBlue(const uint8_t* from, int width, uint8_t* to) {
  for (size_t i = 0; i < size_t{4} * width; i += 4) {
    uint32_t pixel;
    std::memcpy(&pixel, from + i, 4);
    pixel = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
    std::memcpy(to + i, &pixel, 4);
  }
}

namespace {

template <int kBits>
void Unpack(const uint8_t* packed, int width, uint8_t* samples) {
  constexpr int kPerByte = 8 / kBits;
  auto sample = [](uint8_t byte, int i) {
    return static_cast<uint8_t>(byte >> (8 - kBits * (i + 1)) & ((1 << kBits) - 1));
  };
  int whole = width / kPerByte;
  for (int byte = 0; byte < whole; ++byte, samples += kPerByte) {
    for (int i = 0; i < kPerByte; ++i) samples[i] = sample(packed[byte], i);
  }
  for (int i = 0; i < width % kPerByte; ++i) samples[i] = sample(packed[whole], i);
}

}  // namespace

void UnpackSamples(const uint8_t* packed, int bits, int width, uint8_t* samples) {
  if (bits == 1) Unpack<1>(packed, width, samples);
  if (bits == 2) Unpack<2>(packed, width, samples);
  if (bits == 4) Unpack<4>(packed, width, samples);
  if (bits == 8) Unpack<8>(packed, width, samples);
}

void ExpandIndexes(const uint8_t* indexes, int width, const Palette& palette, uint32_t* pixels) {
  for (int x = 0; x < width; ++x) pixels[x] = palette[indexes[x]];
}

}  // namespace tavix
