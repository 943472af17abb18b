#include "base/bit_list.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace tavix {
namespace {

TEST(BitList, PacksThirtyTwoBitsToAWord) {
  BitList bits(33);
  bits.Set(32, true);
  EXPECT_EQ(bits.Words(), (std::vector<uint32_t>{0, 1}));
  EXPECT_TRUE(bits.Get(32));
  bits.Set(32, false);
  EXPECT_FALSE(bits.Get(32));

  const BitList full(5, true);
  EXPECT_TRUE(full.Get(4));
  EXPECT_THROW(full.Get(5), ArgumentOutOfRangeException);
  EXPECT_THROW(bits.Set(-1, true), ArgumentOutOfRangeException);
  EXPECT_THROW(BitList(-1), ArgumentOutOfRangeException);
  EXPECT_EQ(BitList(0).Count(), 0);
}

TEST(BitList, IsCopiedOutAsBytesAndBooleans) {
  BitList bits(33);
  bits.Set(9, true);
  bits.Set(32, true);
  EXPECT_EQ(bits.ToBytes(), (std::vector<uint8_t>{0, 2, 0, 0, 1}));
  const std::vector<bool> booleans = bits.ToBooleans();
  EXPECT_EQ(booleans.size(), 33u);
  EXPECT_EQ(std::ranges::count(booleans, true), 2);
  EXPECT_TRUE(booleans[9] && booleans[32]);
  // What lies behind the last bit travels with the bytes only.
  EXPECT_EQ(BitList(3, true).ToBytes(), std::vector<uint8_t>{0xFF});
  EXPECT_EQ(BitList(3, true).ToBooleans(), std::vector<bool>(3, true));
}

}  // namespace
}  // namespace tavix
