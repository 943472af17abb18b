#include "base/saturate.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

TEST(Saturate, ClampsWhatAnIntegerCannotHold) {
  const double infinity = std::numeric_limits<double>::infinity();
  EXPECT_EQ(Saturate(2.9), 2);
  EXPECT_EQ(Saturate(-2.9), -2);
  EXPECT_EQ(Saturate(1e10), 2147483647);
  EXPECT_EQ(Saturate(-infinity), -2147483647 - 1);
  EXPECT_EQ(Saturate(2147483648.0f), 2147483647);
  EXPECT_EQ(Saturate<int64_t>(9223372036854775807.0), INT64_MAX);
  EXPECT_EQ(Saturate<uint8_t>(-1.0), 0);
  EXPECT_EQ(Saturate(std::nan(""), -5), -5);
  EXPECT_EQ(SaturateRound(2.5), 3);
  EXPECT_EQ(SaturateRound(-2.5), -2);
}

}  // namespace
}  // namespace tavix
