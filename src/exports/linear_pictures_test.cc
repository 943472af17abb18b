// Every linear symbology that callers can draw, from its settings to a picture and back to its text.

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

struct Symbol {
  int32_t Type;
  const char* Data;
  const char* Text;
};

constexpr Symbol kSymbols[] = {
    {BarCodeType_Codabar, "40156", "40156"},
    {BarCodeType_Code11, "123-45", "123-45"},
    {BarCodeType_Code25, "1234567", "1234567"},
    {BarCodeType_Interleaved25, "12345678", "12345678"},
    {BarCodeType_Code39, "ABC-1234", "ABC-1234"},
    {BarCodeType_Code39Extended, "Ab/c", "Ab/c"},
    {BarCodeType_Code93, "TEST93", "TEST93"},
    {BarCodeType_Code93Extended, "Test 93", "Test 93"},
    {BarCodeType_Code128, "Tavix-128", "Tavix-128"},
    {BarCodeType_EAN8, "96385074", "9638507"},
    {BarCodeType_EAN13, "5901234123457", "590123412345"},
    {BarCodeType_EAN128, "(10)ABC(21)12", "(10)ABC(21)12"},
    {BarCodeType_EAN14, "09501101530003", "(01)09501101530003"},
    {BarCodeType_SCC14, "09501101530003", "(01)09501101530003"},
    {BarCodeType_SSCC18, "376104250021234569", "(00)376104250021234569"},
    {BarCodeType_ITF14, "1234567890123", "1234567890123"},
    {BarCodeType_ITF6, "123456", "123456"},
    {BarCodeType_UPCA, "036000291452", "03600029145"},
    {BarCodeType_UPCE, "123456", "0123456"},
    {BarCodeType_MSI, "1234", "1234"},
    {BarCodeType_SwissPostParcel, "RR473124829CH", "RR473124829CH"},
    {BarCodeType_PZN, "12345678", "PZN-1234567"},
    {BarCodeType_OPC, "123456789", "123456789"},
    {BarCodeType_DeutschePostIdentcode, "56310243031", "56310243031"},
    {BarCodeType_DeutschePostLeitcode, "2134807501640", "2134807501640"},
};

std::string Draw(const Symbol& symbol, float module, float degrees) {
  const TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(NoError());
  BarcodeSettings_set_Type(settings, symbol.Type, NoError());
  BarcodeSettings_set_Data(settings, symbol.Data, NoError());
  BarcodeSettings_set_Unit(settings, 2, NoError());  // pixels
  BarcodeSettings_set_X(settings, module, NoError());
  BarcodeSettings_set_BarHeight(settings, 60, NoError());
  BarcodeSettings_set_LeftMargin(settings, 10 * module, NoError());
  BarcodeSettings_set_RightMargin(settings, 10 * module, NoError());
  BarcodeSettings_set_Rotate(settings, degrees, NoError());
  const TavixHandle generator = BarCodeGenerator_CreateBarCodeGeneratorS(settings, NoError());
  std::string png = TakeBytes(BarCodeGenerator_GenerateImageBytes(generator, NoError()));
  Tavix_FreeHandle(generator);
  Tavix_FreeHandle(settings);
  return png;
}

std::vector<std::string> Scan(const std::string& file, int32_t type) {
  const TavixHandle stream = Tavix_CreateStream(file.data(), static_cast<int32_t>(file.size()));
  // GS1-128 is found in a scan for all types only.
  const IntPtrArray array = type == BarCodeType_EAN128 ? BarcodeScanner_ScanS(stream, NoError())
                                                       : BarcodeScanner_ScanSBI(stream, type, false, NoError());
  Tavix_FreeHandle(stream);
  return TakeTexts(array);
}

TEST(LinearPictures, AreReadAtAnyAngle) {
  for (const Symbol& symbol : kSymbols) {
    for (float module : {2.0f, 3.0f}) {
      for (float degrees : {0.0f, 7.0f, 30.0f, 90.0f, 180.0f}) {
        EXPECT_THAT(Scan(Draw(symbol, module, degrees), symbol.Type), ElementsAre(symbol.Text))
            << "type " << symbol.Type << ", " << module << " pixels a module, " << degrees << " degrees";
      }
    }
  }
}

}  // namespace
}  // namespace tavix
