#include "symbology/symbologies.h"

#include <gmock/gmock.h>

#include <fstream>
#include <map>
#include <set>
#include <string>

#include "base/exception.h"

namespace tavix {
namespace {

using Numbers = std::map<std::string, int64_t>;

// The constants PREFIX_name of a public header with their values.
Numbers ReadConstants(const std::string& header, const std::string& prefix) {
  std::ifstream file(TAVIX_SOURCE_DIR "/include/tavix/" + header);
  Numbers constants;
  for (std::string line; std::getline(file, line);) {
    const size_t name = line.find(prefix + "_");
    if (name == line.npos || line.find('(') != line.npos) continue;
    const size_t end = line.find_first_of(" =,", name);
    const size_t value = line.find_first_of("0123456789", end);
    if (value == line.npos) continue;
    constants[line.substr(name + prefix.size() + 1, end - name - prefix.size() - 1)] =
        std::stoll(line.substr(value), nullptr, 0);
  }
  return constants;
}

TEST(Symbologies, HaveTheNumbersOfThePublicHeaders) {
  Numbers callers;
  Numbers read_types;
  std::set<SymbologyType> drawn;
  for (const Symbology& symbology : Symbologies()) {
    if (symbology.Caller != BarCodeType{}) callers[symbology.CallerName()] = static_cast<int64_t>(symbology.Caller);
    if (symbology.Read != BarCodeReadType{}) read_types[symbology.Name] = static_cast<int64_t>(symbology.Read);
    if (symbology.Drawn != SymbologyType{}) drawn.insert(symbology.Drawn);
  }
  EXPECT_EQ(callers, ReadConstants("barcode_settings.h", "BarCodeType"));
  EXPECT_EQ(read_types, ReadConstants("barcode_scanner.h", "BarCodeReadType"));
  EXPECT_EQ(callers.size(), 40u);
  EXPECT_EQ(read_types.size(), 54u);
  EXPECT_EQ(drawn.size(), 53u);
}

TEST(Symbologies, AreDrawnByTheCallersNumber) {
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

TEST(Symbologies, AreReadByFamilies) {
  std::map<Family, int64_t> families;
  for (const Symbology& symbology : Symbologies()) families[symbology.Family] |= static_cast<int64_t>(symbology.Read);
  EXPECT_EQ(static_cast<int64_t>(BarCodeReadType::AllSupportedTypes), 0x1FFFFFFFFFFFFF);
  // Bits 0 to 29 and 46 to 52; 42 to 45.
  EXPECT_EQ(families[Family::Linear], 0x1FC0003FFFFFFF);
  EXPECT_EQ(families[Family::Databar], 0x3C0000000000);
  EXPECT_EQ(families[Family::Postal], 0x3E000000000);
  // Bits 30 to 36 and 53.
  EXPECT_EQ(families[Family::Matrix], 0x20001FC0000000);
}

TEST(Symbologies, AreNamedInMessages) {
  using enum BarCodeReadType;
  EXPECT_EQ(ReadTypeNames(DataMatrix), "DataMatrix");
  EXPECT_EQ(ReadTypeNames(QR | Code39Standard), "Code39, QRCode");
  EXPECT_EQ(ReadTypeNames(None), "0");
}

TEST(Symbologies, KnowTheirCheckDigit) {
  EXPECT_EQ(CheckDigitForReadType(BarCodeReadType::ISSN, u"977031784700"), u"1");
  EXPECT_EQ(CheckDigitForReadType(BarCodeReadType::OPC, u"123456789"), u"7");
  EXPECT_EQ(CheckDigitForReadType(BarCodeReadType::ITF6, u"123"), u"");
  EXPECT_THROW(CheckDigitForReadType(BarCodeReadType::RM4SCC, u"123"), BarcodeException);
  EXPECT_THROW(CheckDigitForReadType(BarCodeReadType::None, u"123"), BarcodeException);
}

}  // namespace
}  // namespace tavix
