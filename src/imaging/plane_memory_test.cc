#include "imaging/plane_memory.h"

#include <gtest/gtest.h>

#include <cstring>

namespace tavix {
namespace {

TEST(PlaneReuse, GivesFreedPlanesAgainButNoneTwice) {
  constexpr size_t kSize = size_t{5} << 20;
  const PlaneReuse reuse;
  void* first = AllocateLargePlane(2 * kSize);
  void* second = AllocateLargePlane(kSize);
  FreeLargePlane(first, 2 * kSize);
  FreeLargePlane(second, kSize);

  // The smallest that is large enough.
  EXPECT_EQ(AllocateLargePlane(kSize - 1), second);
  EXPECT_EQ(AllocateLargePlane(kSize), first);
  void* third = AllocateLargePlane(kSize);
  EXPECT_TRUE(third != first && third != second);
  std::memset(third, 1, kSize);
  for (void* memory : {first, second, third}) FreeLargePlane(memory, kSize - 1);
}

}  // namespace
}  // namespace tavix
