#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>
#include <span>
#include <vector>

#include "base/reed_solomon_decoder.h"
#include "base/reed_solomon_encoder.h"

namespace tavix {
namespace {

TEST(GaloisField, HasThePowersOfItsGenerator) {
  struct Case {
    const GaloisTables& field;
    int power_10;
  };
  for (const Case& c : {Case{Gf64(), 48}, Case{Gf256Qr(), 116}, Case{Gf256DataMatrix(), 180}, Case{Gf1024(), 9},
                        Case{Gf4096(), 1024}, Case{Gf929(), 522}}) {
    EXPECT_EQ(c.field.Exp(10), c.power_10) << c.field.Size();
    std::vector<bool> seen(c.field.Size(), false);
    for (int a = 1; a < c.field.Size(); ++a) {
      EXPECT_FALSE(seen[c.field.Log(a)]) << a;
      seen[c.field.Log(a)] = true;
      ASSERT_EQ(c.field.Multiply(a, c.field.Inverse(a)), 1) << a;
      ASSERT_EQ(c.field.Multiply(a, 0), 0) << a;
    }
  }
  EXPECT_EQ(Gf256Qr().Multiply(2, 128), 29);
  EXPECT_EQ(Gf929().Add(928, 5), 4);
  EXPECT_EQ(Gf929().Subtract(3, 5), 927);
}

template <class Field>
void ExpectCheckCodewords(const Field& field, int first_root, const std::vector<int>& data,
                          const std::vector<int>& check) {
  const BasicReedSolomonEncoder<Field> encoder(field, first_root, static_cast<int>(check.size()));
  EXPECT_EQ(encoder.Encode(data), check);

  std::vector<int> word = data;
  word.insert(word.end(), check.begin(), check.end());
  const std::vector<int> published = word;
  const BasicReedSolomonDecoder<Field> decoder(field, first_root);
  EXPECT_TRUE(decoder.Decode(word, static_cast<int>(check.size())));
  EXPECT_EQ(word, published);
}

TEST(ReedSolomon, GivesTheCheckCodewordsOfPublishedSymbols) {
  // Data Matrix 10 x 10, "123456".
  ExpectCheckCodewords(Gf256DataMatrix(), 1, {142, 164, 186}, {114, 25, 5, 88, 102});
  // QR Code 1-M, "01234567" and another sample; 1-L numbers.
  ExpectCheckCodewords(Gf256Qr(), 0,
                       {0x10, 0x20, 0x0C, 0x56, 0x61, 0x80, 0xEC, 0x11, 0xEC, 0x11, 0xEC, 0x11, 0xEC, 0x11, 0xEC, 0x11},
                       {0xA5, 0x24, 0xD4, 0xC1, 0xED, 0x36, 0xC7, 0x87, 0x2C, 0x55});
  ExpectCheckCodewords(Gf256Qr(), 0, {32, 91, 11, 120, 209, 114, 220, 77, 67, 64, 236, 17, 236, 17, 236, 17},
                       {196, 35, 39, 119, 235, 215, 231, 226, 93, 23});
  ExpectCheckCodewords(Gf256Qr(), 0, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19},
                       {64, 16, 251, 250, 25, 88, 16});
  // PDF417, "PDF417", levels 1 and 2.
  ExpectCheckCodewords(Gf929(), 1, {5, 453, 178, 121, 239}, {452, 327, 657, 619});
  ExpectCheckCodewords(Gf929(), 1, {3, 1, 89}, {320, 141, 106, 119, 6, 4, 236, 485});
}

// Random words with random damage. Up to half as many errors as check codewords come back; beyond that the result is a
// failure, or another word of the code that is as near.
template <class Field>
void DamageAndRepair(const Field& field, int first_root, int codeword_count, int check_count, std::mt19937& random) {
  const auto element = [&] { return std::uniform_int_distribution<int>(0, field.Size() - 1)(random); };
  const BasicReedSolomonEncoder<Field> encoder(field, first_root, check_count);
  const BasicReedSolomonDecoder<Field> decoder(field, first_root);
  std::vector<int> word(codeword_count - check_count);
  for (int& codeword : word) codeword = element();
  const std::vector<int> check = encoder.Encode(word);
  word.insert(word.end(), check.begin(), check.end());

  for (int errors = 0; errors <= check_count / 2 + 2 && errors <= codeword_count;
       errors = errors < 4 ? errors + 1 : errors + check_count / 8 + 1) {
    std::vector<int> damaged = word;
    std::vector<int> places(codeword_count);
    for (int i = 0; i < codeword_count; ++i) places[i] = i;
    std::shuffle(places.begin(), places.end(), random);
    for (int i = 0; i < errors; ++i) {
      int& codeword = damaged[places[i]];
      codeword = (codeword + 1 + element() % (field.Size() - 1)) % field.Size();
    }

    std::vector<int> result = damaged;
    const bool repaired = decoder.Decode(result, check_count);
    if (errors <= check_count / 2) {
      ASSERT_TRUE(repaired) << errors << " errors, " << check_count << " check codewords";
      ASSERT_EQ(result, word);
    } else if (repaired) {
      int changes = 0;
      for (int i = 0; i < codeword_count; ++i) changes += result[i] != damaged[i];
      EXPECT_LE(changes, check_count / 2);
      const std::vector<int> data(result.begin(), result.end() - check_count);
      EXPECT_EQ(encoder.Encode(data), std::vector<int>(result.end() - check_count, result.end()));
    } else {
      EXPECT_EQ(result, damaged);
    }
  }
}

TEST(ReedSolomon, RepairsDamageInEveryField) {
  std::mt19937 random(1);
  for (int round = 0; round < 200; ++round) {
    DamageAndRepair(Gf16(), 1, 7, 5, random);
    DamageAndRepair(Gf64(), 1, 11, 4, random);
    DamageAndRepair(Gf256Qr(), 0, 26, 10, random);
    DamageAndRepair(Gf256Qr(), 0, 5, 2, random);
    DamageAndRepair(Gf256DataMatrix(), 1, 218, 62, random);
    DamageAndRepair(Gf929(), 1, 40, 2, random);
    DamageAndRepair(Gf929(), 1, 60, 16, random);
  }
  DamageAndRepair(Gf1024(), 1, 1020, 240, random);
  DamageAndRepair(Gf4096(), 1, 1664, 400, random);
  DamageAndRepair(Gf929(), 1, 928, 512, random);
}

// With an odd number of check codewords, a word with one error too many is farther from every other word of the code
// than the decoder may go.
TEST(ReedSolomonDecoder, RefusesOneErrorTooMany) {
  const ReedSolomonDecoder decoder(Gf256DataMatrix(), 1);
  for (int a = 0; a < 8; ++a) {
    for (int b = 0; b < a; ++b) {
      std::vector<int> word = {142, 164, 186, 114, 25, 5, 88, 102};
      word[a] ^= 1;
      word[b] ^= 77;
      std::vector<int> repaired = word;
      EXPECT_TRUE(decoder.Decode(repaired, 5));
      for (int c = 0; c < b; ++c) {
        std::vector<int> damaged = word;
        damaged[c] ^= 200;
        const std::vector<int> before = damaged;
        EXPECT_FALSE(decoder.Decode(damaged, 5)) << a << ' ' << b << ' ' << c;
        EXPECT_EQ(damaged, before);
      }
    }
  }
}

TEST(ReedSolomonDecoder, RestoresErasuresAtHalfTheCost) {
  constexpr int kData = 40, kCheck = 16;
  const PrimeReedSolomonEncoder encoder(Gf929(), 1, kCheck);
  const PrimeReedSolomonDecoder decoder(Gf929(), 1);
  std::mt19937 random(1);
  for (int erased = 0; erased <= kCheck; ++erased) {
    for (int wrong = 0; erased + 2 * wrong <= kCheck; ++wrong) {
      std::vector<int> word(kData);
      for (int& codeword : word) codeword = random() % 929;
      const std::vector<int> check = encoder.Encode(word);
      word.insert(word.end(), check.begin(), check.end());

      std::vector<int> places(word.size());
      std::iota(places.begin(), places.end(), 0);
      std::shuffle(places.begin(), places.end(), random);
      std::vector<int> damaged = word;
      for (int i = 0; i < erased; ++i) damaged[places[i]] = 0;
      for (int i = erased; i < erased + wrong; ++i) damaged[places[i]] = (word[places[i]] + 1 + random() % 928) % 929;
      EXPECT_TRUE(decoder.Decode(damaged, kCheck, std::span(places).first(erased))) << erased << ", " << wrong;
      EXPECT_EQ(damaged, word) << erased << " erased, " << wrong << " wrong";
    }
  }
  std::vector<int> word(kData + kCheck, 0);
  EXPECT_FALSE(decoder.Decode(word, 2, std::vector<int>{1, 2, 3}));
}

TEST(ReedSolomonDecoder, RefusesWhatNoCodeHolds) {
  const ReedSolomonDecoder decoder(Gf64(), 1);
  std::vector<int> outside = {1, 64, 3, 4};
  EXPECT_FALSE(decoder.Decode(outside, 2));
  std::vector<int> negative = {1, -1, 3, 4};
  EXPECT_FALSE(decoder.Decode(negative, 2));
  std::vector<int> too_long(64, 0);
  EXPECT_FALSE(decoder.Decode(too_long, 2));
  std::vector<int> word = {1, 2, 3};
  EXPECT_FALSE(decoder.Decode(word, 4));
  EXPECT_FALSE(decoder.Decode(word, -1));
}

}  // namespace
}  // namespace tavix
