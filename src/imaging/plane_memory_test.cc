#include "imaging/plane_memory.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <fstream>

namespace tavix {
namespace {

constexpr size_t kMegabyte = size_t{1} << 20;

size_t GetResidentBytes() {
  size_t all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * static_cast<size_t>(sysconf(_SC_PAGESIZE));
}

// Giant pictures need every gap that planes of other sizes leave.
TEST(LargePlanes, GiveTheirMemoryBackBesideGiantOnes) {
  constexpr size_t kGiant = 256 * kMegabyte;
  void* giant = AllocateLargePlane(kGiant);
  FreeLargePlane(AllocateLargePlane(30 * kMegabyte), 30 * kMegabyte);  // from now on the heap holds such planes
  constexpr size_t kSize = 20 * kMegabyte;
  void* lower = AllocateLargePlane(kSize);
  void* upper = AllocateLargePlane(kSize);
  for (void* memory : {lower, upper}) std::memset(memory, 1, kSize);
  const size_t before = GetResidentBytes();
  FreeLargePlane(lower, kSize);
  EXPECT_LT(GetResidentBytes(), before - kSize / 2);
  FreeLargePlane(upper, kSize);
  FreeLargePlane(giant, kGiant);
}

TEST(PlaneReuse, GivesFreedPlanesAgainButNoneTwice) {
  constexpr size_t kSize = 5 * kMegabyte;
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
