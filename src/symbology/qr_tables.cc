#include "symbology/qr_tables.h"

#include <algorithm>

namespace tavix {
namespace {

// By level and version.
constexpr uint8_t kCheckCodewordsPerBlock[4][kQrMaxVersion] = {
    {7,  10, 15, 20, 26, 18, 20, 24, 30, 18, 20, 24, 26, 30, 22, 24, 28, 30, 28, 28,
     28, 28, 30, 30, 26, 28, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30},
    {10, 16, 26, 18, 24, 16, 18, 22, 22, 26, 30, 22, 22, 24, 24, 28, 28, 26, 26, 26,
     26, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28},
    {13, 22, 18, 26, 18, 24, 18, 22, 20, 24, 28, 26, 24, 20, 30, 24, 28, 28, 26, 30,
     28, 30, 30, 30, 30, 28, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30},
    {17, 28, 22, 16, 22, 28, 26, 26, 24, 28, 24, 28, 22, 24, 24, 30, 28, 28, 26, 28,
     30, 24, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30},
};
constexpr uint8_t kBlocks[4][kQrMaxVersion] = {
    {1, 1, 1, 1,  1,  2,  2,  2,  2,  4,  4,  4,  4,  4,  6,  6,  6,  6,  7,  8,
     8, 9, 9, 10, 12, 12, 12, 13, 14, 15, 16, 17, 18, 19, 19, 20, 21, 22, 24, 25},
    {1,  1,  1,  2,  2,  4,  4,  4,  5,  5,  5,  8,  9,  9,  10, 10, 11, 13, 14, 16,
     17, 17, 18, 20, 21, 23, 25, 26, 28, 29, 31, 33, 35, 37, 38, 40, 43, 45, 47, 49},
    {1,  1,  2,  2,  4,  4,  6,  6,  8,  8,  8,  10, 12, 16, 12, 17, 16, 18, 21, 20,
     23, 23, 25, 27, 29, 34, 34, 35, 38, 40, 43, 45, 48, 51, 53, 56, 59, 62, 65, 68},
    {1,  1,  2,  4,  4,  4,  5,  6,  8,  8,  11, 11, 16, 16, 18, 16, 19, 21, 25, 25,
     25, 34, 30, 32, 35, 37, 40, 42, 45, 48, 51, 54, 57, 60, 63, 66, 70, 74, 77, 81},
};

// The words of a cyclic code: each value, then the remainder that makes the word divisible by the generator polynomial,
// of which the highest bit is 1 << check_bits. The mask keeps words from being all light.
template <size_t kCount>
constexpr std::array<uint32_t, kCount> MakeWords(uint32_t first, int check_bits, uint32_t generator, uint32_t mask) {
  std::array<uint32_t, kCount> words{};
  for (uint32_t i = 0; i < kCount; ++i) {
    const uint32_t value = (first + i) << check_bits;
    uint32_t remainder = value;
    for (int bit = 17; bit >= check_bits; --bit) {
      if (remainder >> bit & 1) remainder ^= generator << (bit - check_bits);
    }
    words[i] = (value | remainder) ^ mask;
  }
  return words;
}

}  // namespace

constexpr std::array<uint32_t, 32> kQrFormatWords = MakeWords<32>(0, 10, 0x537, 0x5412);
constexpr std::array<uint32_t, 32> kMicroQrFormatWords = MakeWords<32>(0, 10, 0x537, 0x4445);
constexpr std::array<uint32_t, 34> kQrVersionWords = MakeWords<34>(kQrFirstVersionWithWord, 12, 0x1F25, 0);

int QrTotalCodewords(int version) {
  const int side = QrSide(version);
  // Without the three finders with their separators and format words, and without the timing patterns.
  int modules = side * side - 3 * 64 - 31 - 2 * (side - 16);
  if (version >= 2) {
    // Alignment patterns stand in a square grid without three of its corners. Some share 5 modules with a timing
    // pattern.
    const int grid = version / 7 + 2;
    modules -= 25 * (grid * grid - 3) - 2 * 5 * (grid - 2);
  }
  if (version >= kQrFirstVersionWithWord) modules -= 2 * 18;
  return modules / 8;
}

QrBlocks GetQrBlocks(int version, int level) {
  const int count = kBlocks[level][version - 1];
  const int check = kCheckCodewordsPerBlock[level][version - 1];
  const int data = QrTotalCodewords(version) - count * check;
  return {count - data % count, data % count, data / count, check};
}

std::vector<uint16_t> QrCodewordOrder(int version, int level) {
  const QrBlocks blocks = GetQrBlocks(version, level);
  std::vector<uint16_t> order;
  order.reserve(QrTotalCodewords(version));
  auto block_start = [&](int block) {
    return block * (blocks.ShortDataCodewords + blocks.CheckCodewords) + std::max(0, block - blocks.ShortCount);
  };
  for (int i = 0; i <= blocks.ShortDataCodewords; ++i) {
    for (int block = 0; block < blocks.Count(); ++block) {
      if (i < blocks.DataCodewords(block)) order.push_back(static_cast<uint16_t>(block_start(block) + i));
    }
  }
  for (int i = 0; i < blocks.CheckCodewords; ++i) {
    for (int block = 0; block < blocks.Count(); ++block) {
      order.push_back(static_cast<uint16_t>(block_start(block) + blocks.DataCodewords(block) + i));
    }
  }
  return order;
}

int QrCountBits(int version, QrMode mode) {
  static constexpr int kBits[3][4] = {{10, 9, 8, 8}, {12, 11, 16, 10}, {14, 13, 16, 12}};
  return kBits[version < 10 ? 0 : version < 27 ? 1 : 2][static_cast<int>(mode)];
}

int MicroQrCountBits(int version, QrMode mode) {
  static constexpr int kBits[kMicroQrMaxVersion][4] = {{3, -1, -1, -1}, {4, 3, -1, -1}, {5, 4, 4, 3}, {6, 5, 5, 4}};
  return kBits[version - 1][static_cast<int>(mode)];
}

}  // namespace tavix
