#include "symbology/qr_tables.h"

#include <gtest/gtest.h>

#include <set>
#include <utility>

#include "symbology/qr_layout.h"

namespace tavix {
namespace {

// Data codewords as published, by level and version.
constexpr int kDataCodewords[4][40] = {
    {19,   34,   55,   80,   108,  136,  156,  194,  232,  274,  324,  370,  428,  461,
     523,  589,  647,  721,  795,  861,  932,  1006, 1094, 1174, 1276, 1370, 1468, 1531,
     1631, 1735, 1843, 1955, 2071, 2191, 2306, 2434, 2566, 2702, 2812, 2956},
    {16,   28,   44,   64,   86,   108,  124,  154,  182,  216,  254,  290,  334,  365,
     415,  453,  507,  563,  627,  669,  714,  782,  860,  914,  1000, 1062, 1128, 1193,
     1267, 1373, 1455, 1541, 1631, 1725, 1812, 1914, 1992, 2102, 2216, 2334},
    {13,  22,  34,  48,  62,  76,  88,  110, 132, 154, 180,  206,  244,  261,  295,  325,  367,  397,  445,  485,
     512, 568, 614, 664, 718, 754, 808, 871, 911, 985, 1033, 1115, 1171, 1231, 1286, 1354, 1426, 1502, 1582, 1666},
    {9,   16,  26,  36,  46,  60,  66,  86,  100, 122, 140, 158, 180, 197, 223, 253,  283,  313,  341,  385,
     406, 442, 464, 514, 538, 596, 628, 661, 701, 745, 793, 845, 901, 961, 986, 1054, 1096, 1142, 1222, 1276},
};

TEST(QrTables, HoldThePublishedCodewordsInModulesThatExistOnce) {
  for (int version = 1; version <= kQrMaxVersion; ++version) {
    for (int level = 0; level < 4; ++level) {
      EXPECT_EQ(GetQrBlocks(version, level).TotalDataCodewords(), kDataCodewords[level][version - 1]) << version;
    }
    const std::vector<Point> modules = QrDataModules(version);
    EXPECT_EQ(modules.size() / 8, static_cast<size_t>(QrTotalCodewords(version))) << version;
    std::set<std::pair<int, int>> places;
    for (Point module : modules) places.insert({module.X, module.Y});
    EXPECT_EQ(places.size(), modules.size()) << version;
  }
  EXPECT_EQ(QrTotalCodewords(13), 532);
  EXPECT_EQ(QrTotalCodewords(40), 3706);

  const QrBlocks blocks = GetQrBlocks(40, 3);
  EXPECT_EQ(blocks.ShortCount, 20);
  EXPECT_EQ(blocks.LongCount, 61);
  EXPECT_EQ(blocks.ShortDataCodewords, 15);
  EXPECT_EQ(blocks.CheckCodewords, 30);
  for (int version = 1; version <= kMicroQrMaxVersion; ++version) {
    EXPECT_EQ(MicroQrDataModules(version).size(), static_cast<size_t>(kMicroQrTotalBits[version - 1]));
  }
}

TEST(QrTables, PlaceAlignmentPatternsAsPublished) {
  // The second coordinate of each version from 2 on; the others follow in even steps.
  constexpr int kSecond[] = {18, 22, 26, 30, 34, 22, 24, 26, 28, 30, 32, 34, 26, 26, 26, 30, 30, 30, 34, 28,
                             26, 30, 28, 32, 30, 34, 26, 30, 26, 30, 34, 30, 34, 30, 24, 28, 32, 26, 30};
  EXPECT_TRUE(QrAlignmentPatterns(1).empty());
  for (int version = 2; version <= kQrMaxVersion; ++version) {
    const std::vector<Point> centers = QrAlignmentPatterns(version);
    const int count = version / 7 + 2;
    const int last = 4 * version + 10;
    const int second = kSecond[version - 2];
    ASSERT_EQ(centers.size(), static_cast<size_t>(count * count - 3)) << version;
    EXPECT_EQ(centers.back(), (Point{last, last})) << version;
    EXPECT_EQ(centers[count == 2 ? 0 : count - 2], (Point{count == 2 ? second : 6, second})) << version;
    if (count > 3) {
      EXPECT_EQ(centers[count - 1], (Point{second, second})) << version;
      EXPECT_EQ(centers[count], (Point{second + (last - second) / (count - 2), second})) << version;
    }
  }
}

TEST(QrTables, HoldThePublishedInformationWords) {
  constexpr int kL = 0, kM = 1, kH = 3;
  EXPECT_EQ(kQrFormatWords[QrFormatValue(kL, 0)], 0b111011111000100u);
  EXPECT_EQ(kQrFormatWords[QrFormatValue(kM, 0)], 0b101010000010010u);
  EXPECT_EQ(kQrFormatWords[QrFormatValue(kM, 5)], 0b100000011001110u);
  EXPECT_EQ(kQrFormatWords[QrFormatValue(kH, 7)], 0b000100000111011u);
  EXPECT_EQ(kMicroQrFormatWords[0], 0x4445u);
  EXPECT_EQ(kMicroQrFormatWords[31], 0x3BBAu);
  EXPECT_EQ(kQrVersionWords.front(), 0x07C94u);
  EXPECT_EQ(kQrVersionWords.back(), 0x28C69u);
  for (int level = 0; level < 4; ++level) EXPECT_EQ(QrFormatLevel(QrFormatValue(level, 5)), level);
}

}  // namespace
}  // namespace tavix
