#include <gtest/gtest.h>

#include <vector>

#include "base/exception.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/wmf_record_reader.h"

namespace tavix {
namespace {

using Bytes = std::vector<uint8_t>;

TEST(EmfRecordReader, ReadsFields) {
  const Bytes rectangle = {10, 0, 0, 0, 20, 0, 0, 0, 0, 0, 0, 0, 5, 0, 0, 0};
  EXPECT_EQ(EmfRecordReader(rectangle).ReadRectL(), (RectangleF{0, 5, 10, 15}));
  const Bytes color = {1, 2, 3, 0xFF};
  EXPECT_EQ(EmfRecordReader(color).ReadColorRef().Argb, 0xFF010203);
  EXPECT_EQ(EmfRecordReader(color).ReadArgb().Argb, 0xFF030201);
  const Bytes short_points = {0xFF, 0xFF, 2, 0};
  EXPECT_EQ(EmfRecordReader(short_points).ReadPointSArray(1), (std::vector<PointF>{{-1, 2}}));
}

TEST(EmfRecordReader, ReadsTextsAsFarAsTheyGo) {
  const Bytes five_bytes = {'a', 0, 0x3D, 0xD8, 'b'};
  EXPECT_EQ(EmfRecordReader(five_bytes).ReadUtf16String(3), u"a\uFFFD\uFFFD");
  const Bytes smile = {0x3D, 0xD8, 0x00, 0xDE};
  EXPECT_EQ(EmfRecordReader(smile).ReadUtf16String(2), u"\U0001F600");
  EXPECT_EQ(EmfRecordReader(smile).ReadByteString(9), (std::u16string{0x3D, 0xD8, 0x00, 0xDE}));
}

TEST(RecordReader, CutsWhatIsLongAtTheEndOfTheRecord) {
  const Bytes file(100, 1);
  EmfRecordReader reader(file);
  reader.StartRecord(10, 20);
  reader.SetPosition(10);
  EXPECT_EQ(reader.ReadPointSArray(15).size(), 5u);
  EXPECT_EQ(reader.Position(), 70u);
  reader.SetPosition(20);
  EXPECT_EQ(reader.ReadBlock(1000).size(), 10u);
  // Beyond the file it is a failure; single fields may go on to its end.
  reader.SetPosition(10);
  EXPECT_THROW(reader.ReadPointSArray(23), EndOfStreamException);
  EXPECT_THROW(reader.ReadPointSArray(0x7FFFFFFF), EndOfStreamException);
  EXPECT_TRUE(reader.ReadPointSArray(-1).empty());
  reader.SetPosition(96);
  EXPECT_EQ(reader.Read<uint32_t>(), 0x01010101u);
  EXPECT_THROW(reader.Read<uint8_t>(), EndOfStreamException);
  reader.SetPosition(uint64_t{1} << 40);
  EXPECT_THROW(reader.Read<uint8_t>(), EndOfStreamException);
  EXPECT_TRUE(reader.ReadBlock(1).empty());
}

TEST(RecordReader, ReadsSeveralListsOfPoints) {
  // Two lists with 3 points and none; the total of 99 is wrong, which makes no difference.
  Bytes file = {2, 0, 0, 0, 99, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0};
  file.resize(60, 7);
  EmfRecordReader reader(file);
  std::vector<std::vector<PointF>> lists = reader.ReadPolyPolygonL();
  ASSERT_EQ(lists.size(), 2u);
  EXPECT_EQ(lists[0].size(), 3u);
  EXPECT_TRUE(lists[1].empty());
  EXPECT_EQ(reader.Position(), 40u);
}

TEST(WmfRecordReader, KnowsTheThreeOrdersOfRectangles) {
  const Bytes fields = {40, 0, 30, 0, 10, 0, 20, 0};
  EXPECT_EQ(WmfRecordReader(fields).ReadEdgeRect(), (RectangleF{20, 10, 10, 30}));
  EXPECT_EQ(WmfRecordReader(fields).ReadBlockRect(), (RectangleF{20, 10, 30, 40}));
  EXPECT_EQ(WmfRecordReader(fields).ReadRectLtrb(), (RectangleF{40, 30, -30, -10}));
}

TEST(ExtentScale, Multiplies) {
  EXPECT_EQ((ExtentScale{2, 1, 3, 4}.Apply({100, 100})), (SizeF{200, 75}));
  EXPECT_THROW((ExtentScale{2, 1, 3, 0}.Apply({100, 100})), InvalidOperationException);
}

}  // namespace
}  // namespace tavix
