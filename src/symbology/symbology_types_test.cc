#include <gtest/gtest.h>

#include <string>

#include "symbology/bar_code_read_type.h"
#include "symbology/bar_code_type.h"
#include "symbology/read_type_mask.h"
#include "symbology/symbology_groups.h"

namespace tavix {
namespace {

TEST(BarCodeType, MapsToItsSymbology) {
  struct Case {
    int64_t number;
    int64_t flag;
    std::string name;
  };
  for (const Case& c :
       {Case{3, 0x40000, "Code25"}, Case{12, 0x10000000000000, "EAN128"}, Case{23, 0x200000000, "DataMatrix"},
        Case{24, 0x400000000, "QRCode"}, Case{31, 0x20000000000, "USPS"},
        Case{38, 0x800000000000, "SingaporePost4State"}, Case{40, 0x20000000000000, "MicroQR"}, Case{0, 1, "Codabar"},
        Case{-1, 1, "Codabar"}, Case{41, 1, "Codabar"}, Case{0x100000005, 1, "Codabar"}}) {
    const auto type = static_cast<BarCodeType>(c.number);
    EXPECT_EQ(static_cast<int64_t>(ToSymbologyType(type)), c.flag) << c.number;
    EXPECT_EQ(SymbologyName(ToSymbologyType(type)), c.name);
  }
  EXPECT_STREQ(SymbologyName(SymbologyType::VIN), "VIN");
}

TEST(ReadTypeMask, SortsTheTypesIntoReaders) {
  const auto bits = [](auto test) {
    int64_t mask = 0;
    for (int bit = 0; bit < 54; ++bit) {
      if (test(static_cast<BarCodeReadType>(int64_t{1} << bit))) mask |= int64_t{1} << bit;
    }
    return mask;
  };
  EXPECT_EQ(static_cast<int64_t>(BarCodeReadType::AllSupportedTypes), 0x1FFFFFFFFFFFFF);
  // Bits 0 to 21, 23 to 26, 29, 42 to 45 and 47 to 51.
  EXPECT_EQ(bits(ReadTypeMask::HasLinearTypes), 0xFBC0027BFFFFF);
  EXPECT_EQ(bits(ReadTypeMask::HasPostalTypes), 0x3E000000000);
  EXPECT_EQ(bits(ReadTypeMask::HasTwoDimensionalTypes), 0x1FC0000000);
  EXPECT_EQ(bits(ReadTypeMask::HasPdf417Types), 0xC00000000);
}

TEST(SymbologyGroups, TellMatrixSymbologies) {
  EXPECT_TRUE(SymbologyGroups::IsTwoDimensional(SymbologyType::Aztec));
  EXPECT_TRUE(SymbologyGroups::IsTwoDimensional(SymbologyType::MacroPdf417));
  EXPECT_TRUE(SymbologyGroups::IsTwoDimensional(SymbologyType::GS1DataMatrix));
  EXPECT_FALSE(SymbologyGroups::IsTwoDimensional(SymbologyType::Code16K));
  EXPECT_FALSE(SymbologyGroups::IsPdf417Family(SymbologyType::Aztec));
}

}  // namespace
}  // namespace tavix
