#include "base/bit_list.h"

#include <gtest/gtest.h>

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

}  // namespace
}  // namespace tavix
