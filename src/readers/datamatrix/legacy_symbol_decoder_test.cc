#include "readers/datamatrix/legacy_symbol_decoder.h"

#include <gtest/gtest.h>

#include <random>

#include "readers/common/photograph_test_helpers.h"
#include "readers/common/scan_context.h"
#include "readers/datamatrix/data_matrix_reader.h"
#include "readers/datamatrix/legacy_bit_randomizer.h"
#include "readers/datamatrix/legacy_convolutional_coder.h"
#include "readers/datamatrix/legacy_module_placement.h"

namespace tavix {
namespace {

using Bits = std::vector<uint8_t>;

void Append(Bits& bits, uint32_t number, int count) {  // the lowest bit first
  for (int i = 0; i < count; ++i) bits.push_back(number >> i & 1);
}

// A symbol with these data bits, which begin with scheme, check and length, and zeros behind them. `level` is an index
// of kLegacyCodes, or -1 for ECC 000. `damage` bits of a thousand are wrong.
ModuleMatrix Draw(int side, int level, const Bits& data, int damage = 0) {
  const size_t capacity = static_cast<size_t>(side - 2) * (side - 2);
  Bits bits;
  if (level < 0) {
    Append(bits, 0b1111110, 7);
    for (uint8_t bit : data) bits.push_back(bit);
    EXPECT_LE(bits.size(), capacity);
  } else {
    const LegacyCode& code = kLegacyCodes[level];
    for (int i = 18; i >= 0; --i) bits.push_back(code.Identifier >> i & 1);
    LegacyRegisters registers{};
    size_t next = 0;
    while (bits.size() < capacity) {
      uint32_t input = 0;
      for (int i = 0; i < code.InputBits; ++i, ++next) input = 2 * input + (next < data.size() ? data[next] : 0);
      const uint32_t output = EncodeLegacyStep(code, input, registers);
      for (int i = code.OutputBits - 1; i >= 0; --i) bits.push_back(output >> i & 1);
    }
    EXPECT_GE(next, data.size());
  }
  bits.resize(capacity);
  std::mt19937 random(side);
  for (size_t i = 19; i < bits.size(); ++i) bits[i] ^= static_cast<int>(random() % 1000) < damage;
  RandomizeLegacyBits(bits);

  ModuleMatrix modules(side, side);
  const std::vector<int> numbers = LegacyBitNumbers(side - 2);
  const int last = side - 1;
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      const bool is_inside = x > 0 && y > 0 && x < last && y < last;
      modules.Row(y)[x] = is_inside             ? bits[numbers[(y - 1) * (side - 2) + x - 1]]
                          : x == 0 || y == last ? 1
                          : y == 0              ? x % 2 == 0
                                                : y % 2 == 0;
    }
  }
  return modules;
}

// "abc" as bytes, with the check value that CRC-16 gives for 06 00 61 62 63.
Bits WriteAbc() {
  Bits bits = {0, 0, 1, 0, 1};
  Append(bits, 0x6371, 16);
  Append(bits, 3, 9);
  for (char character : {'a', 'b', 'c'}) Append(bits, character, 8);
  return bits;
}

TEST(LegacyModulePlacement, FollowsTheStandard) {
  EXPECT_EQ(LegacyBitNumbers(7), std::vector<int>({2,  45, 10, 38, 24, 21, 1,  12, 40, 26, 5,  33, 19, 47, 22, 31, 29,
                                                   15, 43, 8,  36, 34, 20, 48, 13, 41, 27, 6,  44, 9,  37, 23, 17, 30,
                                                   16, 39, 25, 4,  32, 18, 46, 11, 0,  28, 14, 42, 7,  35, 3}));
  const std::vector<int> nine = LegacyBitNumbers(9);
  EXPECT_EQ(std::vector<int>(nine.end() - 9, nine.end()), std::vector<int>({0, 72, 36, 18, 54, 9, 45, 27, 3}));
}

TEST(LegacySymbols, AreReadAtEveryLevelAndInEverySize) {
  for (int level = -1; level < 4; ++level) {
    constexpr int kLeastSides[] = {13, 13, 15, 17, 21};
    for (int side = kLeastSides[level + 1]; side <= kGreatestLegacySide; side += 4) {
      EXPECT_EQ(DecodeLegacySymbol(Draw(side, level, WriteAbc())), u"abc") << "level " << level << ", side " << side;
    }
  }
}

TEST(LegacySymbols, AreFoundInPictures) {
  for (int level = -1; level < 4; ++level) {
    const ModuleMatrix modules = Draw(25, level, WriteAbc());
    const DrawnSymbol symbol{25, 25, {modules.Pixels.begin(), modules.Pixels.end()}};
    const Photograph photograph = TakePhotograph(symbol, {.ModuleSize = 4, .Angle = 30.0 + 90 * level, .Noise = 5});
    ScanContext context(ScanImage{GrayImage(photograph.Grays, photograph.Width)}, BarCodeReadType::DataMatrix);
    DataMatrixReader().Run(context);
    ASSERT_EQ(context.GetResults().size(), 1u) << "level " << level;
    EXPECT_EQ(context.GetResults()[0].GetText(), u"abc");
  }
}

TEST(LegacySymbols, DamageIsRepaired) {
  struct Case {
    int level;
    int damage;  // bits of a thousand
  };
  for (const Case& c : {Case{0, 10}, Case{1, 20}, Case{2, 50}, Case{3, 100}}) {
    EXPECT_EQ(DecodeLegacySymbol(Draw(25, c.level, WriteAbc(), c.damage)), u"abc") << "level " << c.level;
  }
}

TEST(LegacySymbols, WhatTheCheckDoesNotConfirmIsNoSymbol) {
  Bits bits = WriteAbc();
  bits[40] ^= 1;
  EXPECT_EQ(DecodeLegacySymbol(Draw(17, -1, bits)), std::nullopt);
  EXPECT_EQ(DecodeLegacySymbol(Draw(25, 3, WriteAbc(), 500)), std::nullopt);
  EXPECT_EQ(DecodeLegacySymbol(ModuleMatrix(51, 51)), std::nullopt);
  EXPECT_EQ(DecodeLegacySymbol(ModuleMatrix(7, 7)), std::nullopt);
  // More characters than there are bits for.
  Bits cut = {0, 0, 1, 0, 1};
  Append(cut, 0x6371, 16);
  Append(cut, 511, 9);
  EXPECT_EQ(DecodeLegacySymbol(Draw(9, -1, cut)), std::nullopt);
}

}  // namespace
}  // namespace tavix
