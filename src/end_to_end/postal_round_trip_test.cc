#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "exports/call_test_helpers.h"
#include "tavix/bar_code_generator.h"
#include "tavix/barcode_scanner.h"
#include "tavix/barcode_settings.h"

namespace tavix {
namespace {

using ::testing::ElementsAre;

// In the size that the post wants, with its text.
std::string Draw(int32_t type, const std::string& data, float dpi, float angle) {
  const TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(NoError());
  BarcodeSettings_set_Type(settings, type, NoError());
  BarcodeSettings_set_Data(settings, data.c_str(), NoError());
  BarcodeSettings_set_DpiX(settings, dpi, NoError());
  BarcodeSettings_set_DpiY(settings, dpi, NoError());
  BarcodeSettings_set_Rotate(settings, angle, NoError());
  const TavixHandle generator = BarCodeGenerator_CreateBarCodeGeneratorS(settings, NoError());
  const std::string png = TakeBytes(BarCodeGenerator_GenerateImageBytes(generator, NoError()));
  Tavix_FreeHandle(generator);
  Tavix_FreeHandle(settings);
  return png;
}

std::vector<std::string> Scan(const std::string& file, int32_t type, bool include_check_sum = false) {
  const TavixHandle stream = Tavix_CreateStream(file.data(), static_cast<int32_t>(file.size()));
  const std::vector<std::string> texts = TakeTexts(BarcodeScanner_ScanSBI(stream, type, include_check_sum, NoError()));
  Tavix_FreeHandle(stream);
  return texts;
}

TEST(PostalRoundTrip, WhatIsDrawnIsReadInEveryDirection) {
  struct Case {
    int32_t Type;
    const char* Data;
  };
  // The ZIP codes at the ends of the ranges that Intelligent Mail gives to each length, too.
  const Case cases[] = {
      {BarCodeType_PostNet, "12345"},
      {BarCodeType_PostNet, "80122190599"},
      {BarCodeType_Planet, "4012345678901"},
      {BarCodeType_USPS, "00000000000000000000"},
      {BarCodeType_USPS, "0000000000000000000000000"},
      {BarCodeType_USPS, "9499999999999999999999999"},
      {BarCodeType_USPS, "01234567094987654321999999999"},
      {BarCodeType_USPS, "9499999999999999999999999999999"},
      {BarCodeType_RoyalMail4State, "EC1A1BB2C"},
  };
  for (const Case& c : cases) {
    for (float dpi : {200.0f, 240.0f, 300.0f}) {
      for (float angle : {0.0f, 90.0f, 180.0f, 270.0f, 7.0f}) {
        EXPECT_THAT(Scan(Draw(c.Type, c.Data, dpi, angle), c.Type), ElementsAre(c.Data)) << dpi << " dpi, " << angle;
      }
    }
  }
}

TEST(PostalRoundTrip, CheckCharactersComeWhenAskedFor) {
  EXPECT_THAT(Scan(Draw(BarCodeType_PostNet, "12345", 300, 0), BarCodeType_PostNet, true), ElementsAre("123455"));
  EXPECT_THAT(Scan(Draw(BarCodeType_RoyalMail4State, "SN34RD1A", 300, 0), BarCodeType_RoyalMail4State, true),
              ElementsAre("SN34RD1AK"));
}

}  // namespace
}  // namespace tavix
