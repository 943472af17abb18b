// No exported function yields an array of bit arrays, so these take one from inside.
#include <gtest/gtest.h>

#include "exports/marshalling.h"
#include "tavix/bit_array_helper.h"
#include "values/bit_array_helper.h"

namespace tavix {
namespace {

TEST(BitArrayExports, ShortenTheArrayBehindTheHandle) {
  auto arrays = std::make_shared<BitArrays>();
  for (const char16_t* text : {u"1", u"01", u"001"}) {
    arrays->push_back(std::make_shared<BitArray>(BitArrayHelper::ToBitArray(text)));
  }
  TavixHandle handle = ObjectToPtr(arrays);
  EXPECT_EQ(*PtrToObject<BitArray>(BitArrayHelper_PopFront(handle, nullptr)), BitArray{true});
  EXPECT_EQ(PtrToObject<BitArray>(BitArrayHelper_PopBack(handle, nullptr))->size(), 3u);
  EXPECT_NE(BitArrayHelper_PopBack(handle, nullptr), 0u);

  char* error = nullptr;
  EXPECT_EQ(BitArrayHelper_PopBack(handle, &error), 0u);
  EXPECT_NE(error, nullptr);
  FreeBuffer(error);
  HandleTable::Instance().Remove(handle);
}

TEST(BitArrayExports, MakeRowsOfBits) {
  const char* rows[] = {"10", nullptr, "111"};
  IntPtrArray matrix = BitArrayHelper_ToBitMatrix(rows, 3, nullptr);
  ASSERT_EQ(matrix.count, 3);
  EXPECT_EQ(*PtrToObject<BitArray>(matrix.slots[0]), (BitArray{true, false}));
  EXPECT_TRUE(PtrToObject<BitArray>(matrix.slots[1])->empty());
  rows[2] = "12";
  EXPECT_EQ(BitArrayHelper_ToBitMatrix(rows, 3, nullptr).count, 0);
  EXPECT_EQ(BitArrayHelper_ToBitMatrix(nullptr, 3, nullptr).count, 0);
}

}  // namespace
}  // namespace tavix
