#include "base/bit_stream.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "base/exception.h"
#include "base/int_list.h"
#include "base/packed_bit_matrix.h"

namespace tavix {
namespace {

using testing::ElementsAre;

TEST(BitStream, ReadsFieldsAcrossBytes) {
  BitStream stream({0xA5, 0x0F});
  EXPECT_EQ(stream.ReadBits(4), 0xA);
  EXPECT_EQ(stream.PeekBits(8), 0x50);
  EXPECT_EQ(stream.ReadBits(8), 0x50);
  EXPECT_EQ(stream.BytePosition(), 1);
  EXPECT_EQ(stream.AvailableBits(), 4);
  EXPECT_EQ(stream.ReadBits(4), 0xF);
  EXPECT_EQ(BitStream({0xFF, 0, 0xFF, 0x01, 0x80}).ReadBits(32), 0xFF00FF01);
}

TEST(BitStream, GivesWhatIsLeftAtTheEnd) {
  BitStream stream({0xFF, 0x00, 0xB0}, 20);
  stream.ReadBits(14);
  EXPECT_EQ(stream.ReadBits(10), 0b001011);
  EXPECT_EQ(stream.AvailableBits(), 0);
  EXPECT_EQ(stream.ReadBits(10), 0);
  EXPECT_THROW(BitStream({0xFF}, 9), ArgumentOutOfRangeException);
}

TEST(BitStream, ReadsWhatIsWrittenBehindItsEnd) {
  BitStream stream({0xAF}, 4);
  EXPECT_EQ(stream.ReadBits(2), 0b10);
  stream.WriteBits(0xFF01, 9);
  stream.WriteBits(0x80000001, 32);
  EXPECT_EQ(stream.AvailableBits(), 2 + 9 + 32);
  EXPECT_EQ(stream.ReadBits(11), 0b10'1'0000'0001);
  EXPECT_EQ(stream.ReadBits(32), 0x80000001);

  BitStream empty;
  empty.WriteBits(5, 3);
  EXPECT_EQ(empty.ReadBits(8), 5);
}

TEST(BitPacking, PacksBitsHighestFirst) {
  std::vector<uint8_t> bits = {1, 0, 1, 1, 0};
  EXPECT_THAT(BitPacking::PackToInts(bits, 2), ElementsAre(2, 3, 0));
  EXPECT_THAT(BitPacking::PackToInts(std::vector<uint8_t>{1, 0}, 3), ElementsAre(4));
  EXPECT_THAT(BitPacking::PackToBytes(bits), ElementsAre(0xB0));
  EXPECT_THAT(BitPacking::ToBits(5, 4), ElementsAre(0, 1, 0, 1));
}

TEST(PackedBitMatrix, MeasuresRunsOfARow) {
  PackedBitMatrix matrix(4, 2);
  for (int x : {0, 1, 3}) matrix.Set(x, 1, true);
  EXPECT_THAT(matrix.GetRowRunLengths(0), ElementsAre(4));
  EXPECT_THAT(matrix.GetRowRunLengths(1), ElementsAre(2, 1, 1));
  EXPECT_THROW(matrix.Get(4, 0), ArgumentOutOfRangeException);
  EXPECT_THROW(matrix.Set(0, 2, true), ArgumentOutOfRangeException);
}

TEST(IntList, SumsRangesInEitherOrder) {
  std::vector<int32_t> list = {5, 6, 7, 8};
  EXPECT_EQ(IntList::SumRange(list, 3, 1), 21);
  EXPECT_EQ(IntList::SumRange(list, 2, 2), 7);
  EXPECT_THROW(IntList::SumRange(list, 0, 4), IndexOutOfRangeException);
  EXPECT_EQ(IntList::Average(list), 6.5f);
  EXPECT_THROW(IntList::Max({}), IndexOutOfRangeException);
}

TEST(IntList, FindsTheLargestItemUpToABound) {
  const std::vector<int32_t> list = {5, 9, 6};
  EXPECT_EQ(IntList::MaxNotAbove(list, 6), 6);
  EXPECT_EQ(IntList::MaxNotAbove(list, 8), 6);
  EXPECT_EQ(IntList::MaxNotAbove(list, 4), std::numeric_limits<int32_t>::min());
  EXPECT_THROW(IntList::MaxNotAbove({}, 4), IndexOutOfRangeException);
}

}  // namespace
}  // namespace tavix
