// Settings, generator and scanner as a caller uses them: from texts, colours, fonts and pictures to image bytes.
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

#include "exports/call_test_helpers.h"
#include "tavix/bar_code_generator.h"
#include "tavix/barcode_scanner.h"
#include "tavix/barcode_settings.h"
#include "tavix/color.h"
#include "tavix/size.h"
#include "tavix/stream.h"

namespace tavix {
namespace {

using ::testing::HasSubstr;
using ::testing::StartsWith;

// Settings of one barcode, without text, and its images.
class Barcode {
 public:
  explicit Barcode(int32_t type, const char* data = "123456") {
    BarcodeSettings_set_Type(Settings, type, NoError());
    BarcodeSettings_set_Data(Settings, data, NoError());
    BarcodeSettings_set_ShowText(Settings, 0, NoError());
  }
  ~Barcode() {
    Tavix_FreeHandle(generator_);
    Tavix_FreeHandle(Settings);
  }
  Barcode(const Barcode&) = delete;
  Barcode& operator=(const Barcode&) = delete;

  std::string Png() const { return TakeBytes(BarCodeGenerator_GenerateImageBytes(generator_, NoError())); }

  std::string Pixels(int width, int height) const {
    BarcodeSettings_set_Unit(Settings, 2, NoError());
    TavixHandle size = Size_CreateWH(width, height, NoError());
    std::string pixels = TakeBytes(BarCodeGenerator_GenerateImageBytesB(generator_, size, NoError()));
    Tavix_FreeHandle(size);
    return pixels;
  }

  void SetBackColor(TavixHandle color) const {
    BarcodeSettings_set_BackColor(Settings, color, NoError());
    Tavix_FreeHandle(color);
  }

  const TavixHandle Settings = BarcodeSettings_CreateBarcodeSettings(NoError());

 private:
  TavixHandle generator_ = BarCodeGenerator_CreateBarCodeGeneratorS(Settings, NoError());
};

TEST(SettingsExports, StartWithTheirDefaults) {
  TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(NoError());
  EXPECT_EQ(BarcodeSettings_get_Type(settings, NoError()), BarCodeType_Code128);
  EXPECT_EQ(Take(BarcodeSettings_get_Data(settings, NoError())), "");
  EXPECT_EQ(BarcodeSettings_get_Unit(settings, NoError()), 6);
  EXPECT_EQ(BarcodeSettings_get_DpiX(settings, NoError()), 96);
  EXPECT_EQ(BarcodeSettings_get_X(settings, NoError()), 0.6f);
  EXPECT_EQ(BarcodeSettings_get_MacroFileIndex(settings, NoError()), -1);
  EXPECT_EQ(BarcodeSettings_get_AztecErrorCorrection(settings, NoError()), 23);
  EXPECT_EQ(BarcodeSettings_get_CodabarStartChar(settings, NoError()), 'A');
  EXPECT_EQ(BarcodeSettings_get_ShowText(settings, NoError()), 1);
  TavixHandle color = BarcodeSettings_get_BackColor(settings, NoError());
  EXPECT_EQ(Take(Color_get_Name(color, NoError())), "White");
  Tavix_FreeHandle(color);
  Tavix_FreeHandle(settings);
}

TEST(SettingsExports, KeepWhatTheyAreGiven) {
  TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(NoError());
  BarcodeSettings_set_Type(settings, -1, NoError());
  EXPECT_EQ(BarcodeSettings_get_Type(settings, NoError()), -1);
  BarcodeSettings_set_ShowText(settings, 2, NoError());
  EXPECT_EQ(BarcodeSettings_get_ShowText(settings, NoError()), 2);
  BarcodeSettings_set_BarHeight(settings, -1.5f, NoError());
  EXPECT_EQ(BarcodeSettings_get_BarHeight(settings, NoError()), -1.5f);
  BarcodeSettings_set_CodabarStartChar(settings, 65601, NoError());  // 16 bits count
  EXPECT_EQ(BarcodeSettings_get_CodabarStartChar(settings, NoError()), 'A');
  BarcodeSettings_set_CodabarStopChar(settings, -1, NoError());
  EXPECT_EQ(BarcodeSettings_get_CodabarStopChar(settings, NoError()), -1);

  // Either text stands in for the other.
  BarcodeSettings_set_Data2D(settings, "Grüße", NoError());
  BarcodeSettings_set_Data(settings, nullptr, NoError());
  EXPECT_EQ(Take(BarcodeSettings_get_Data(settings, NoError())), "Grüße");

  // A colour is copied in and out.
  TavixHandle color = Color_FromArgb(0x12345678, NoError());
  BarcodeSettings_set_BorderColor(settings, color, NoError());
  Tavix_FreeHandle(color);
  color = BarcodeSettings_get_BorderColor(settings, NoError());
  TavixHandle other = BarcodeSettings_get_BorderColor(settings, NoError());
  EXPECT_NE(color, other);
  Tavix_FreeHandle(other);
  EXPECT_EQ(Color_ToArgb(color, NoError()), 0x12345678);
  Tavix_FreeHandle(color);

  EXPECT_THAT(FailureOf([](char** e) { BarcodeSettings_set_X(0, 1, e); }), StartsWith("Arg_NullReferenceException:"));
  Tavix_FreeHandle(settings);
}

TEST(GeneratorExports, GivePngFiles) {
  // Width and height stand in the header.
  Barcode barcode(BarCodeType_Code128);
  EXPECT_THAT(barcode.Png(), StartsWith(std::string("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\xA6\0\0\0\x40", 24)));
  BarcodeSettings_set_Type(barcode.Settings, BarCodeType_DataMatrix, NoError());
  EXPECT_THAT(barcode.Png(), StartsWith(std::string("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\x32\0\0\0\x1C", 24)));

  BarcodeSettings_set_Data(barcode.Settings, "", NoError());
  TavixHandle generator = BarCodeGenerator_CreateBarCodeGeneratorS(barcode.Settings, NoError());
  EXPECT_THAT(FailureOf([&](char** e) { EXPECT_EQ(BarCodeGenerator_GenerateImageBytes(generator, e).slots[0], 0u); }),
              HasSubstr("Data"));
  Tavix_FreeHandle(generator);
  EXPECT_NE(FailureOf([](char** e) { EXPECT_EQ(BarCodeGenerator_CreateBarCodeGeneratorS(0, e), 0u); }), "");
}

TEST(GeneratorExports, GivePixelsAsRedGreenBlueAlpha) {
  Barcode barcode(BarCodeType_QRCode);
  barcode.SetBackColor(Color_FromArgbARGB(255, 10, 20, 30, NoError()));
  std::string pixels = barcode.Pixels(100, 80);
  ASSERT_EQ(pixels.size(), 4u * 100 * 80);
  EXPECT_THAT(pixels, StartsWith("\x0A\x14\x1E\xFF"));
  EXPECT_THAT(pixels, HasSubstr(std::string("\0\0\0\xFF", 4)));

  barcode.SetBackColor(Color_FromArgbARGB(51, 255, 0, 100, NoError()));
  EXPECT_THAT(barcode.Pixels(100, 80), StartsWith(std::string("\x33\0\x14\x33", 4)));  // premultiplied
}

TEST(GeneratorExports, DrawTextsInTheFontThatWasSet) {
  Barcode barcode(BarCodeType_Code128);
  BarcodeSettings_set_ShowText(barcode.Settings, 2, NoError());  // any byte but 0 switches it on
  std::string small = barcode.Png();
  BarcodeSettings_SetTextFont(barcode.Settings, "Liberation Sans", 30, 1, NoError());
  std::string large = barcode.Png();
  EXPECT_GT(large[23], small[23]);  // higher
  BarcodeSettings_SetTextFont(barcode.Settings, nullptr, 30, 1, NoError());
  EXPECT_GT(barcode.Png()[23], small[23]);
}

TEST(GeneratorExports, KeepTheLogoWhenANewOneCannotBeRead) {
  std::string path = std::filesystem::temp_directory_path() / ("tavix_logo_" + std::to_string(::getpid()));
  auto save = [&](const std::string& bytes) { std::ofstream(path, std::ios::binary) << bytes; };
  std::string logo = Barcode(BarCodeType_Code128).Png();
  std::string other_logo = Barcode(BarCodeType_DataMatrix).Png();
  std::string damaged = other_logo;
  damaged[damaged.size() / 2] ^= 0x55;

  Barcode barcode(BarCodeType_QRCode);
  std::string plain = barcode.Png();
  save(logo);
  BarcodeSettings_SetQRCodeLogoImage(barcode.Settings, path.c_str(), NoError());
  std::string with_logo = barcode.Png();
  EXPECT_NE(with_logo, plain);

  for (const std::string& bytes : {damaged, std::string("no picture"), std::string()}) {
    save(bytes);
    EXPECT_NE(FailureOf([&](char** e) { BarcodeSettings_SetQRCodeLogoImage(barcode.Settings, path.c_str(), e); }), "");
    TavixHandle stream = Tavix_CreateStream(bytes.data(), static_cast<int32_t>(bytes.size()));
    EXPECT_NE(FailureOf([&](char** e) { BarcodeSettings_SetQRCodeLogoImageI(barcode.Settings, stream, e); }), "");
    Tavix_FreeHandle(stream);
  }
  std::filesystem::remove(path);
  EXPECT_THAT(FailureOf([&](char** e) { BarcodeSettings_SetQRCodeLogoImage(barcode.Settings, path.c_str(), e); }),
              HasSubstr(path));
  EXPECT_EQ(barcode.Png(), with_logo);

  // A stream is read from its start, wherever it stands.
  TavixHandle stream = Tavix_CreateStream(other_logo.data(), static_cast<int32_t>(other_logo.size()));
  Stream_set_Position(stream, 5, NoError());
  BarcodeSettings_SetQRCodeLogoImageI(barcode.Settings, stream, NoError());
  EXPECT_EQ(Stream_get_Position(stream, NoError()), 5);
  Tavix_FreeHandle(stream);
  EXPECT_NE(barcode.Png(), with_logo);
}

// Labels as shops and parcel services print them, in millimeters and for their printers.
TEST(GeneratorExports, DrawLabelsThatAreReadWhole) {
  struct Case {
    int32_t Type;
    const char* Data;
    std::vector<std::string> Texts;
    float X;
    const char* AddOn = "";
    bool HasLogo = false;
  };
  const std::string logo = Barcode(BarCodeType_DataMatrix).Png();
  for (const Case& c : {
           Case{BarCodeType_EAN13, "4006381333931", {"400638133393", "52495"}, 0.33f, "52495"},
           Case{BarCodeType_UPCA, "036000291452", {"03600029145", "12"}, 0.33f, "12"},
           Case{BarCodeType_EAN128, "(00)340123451234567895(21)off", {"(00)340123451234567895(21)off"}, 0.25f},
           Case{BarCodeType_Code128, "N\u00B0 1234 \u00C4f", {"N\u00B0 1234 \u00C4f"}, 0.25f},
           Case{BarCodeType_QRCode,
                "https://example.org/staff/4711",
                {"https://example.org/staff/4711"},
                0.5f,
                "",
                true},
       }) {
    for (float dpi : {203.0f, 300.0f}) {
      for (bool is_text_below : {false, true}) {
        const Barcode barcode(c.Type, c.Data);
        const TavixHandle settings = barcode.Settings;
        BarcodeSettings_set_ShowText(settings, 1, NoError());
        BarcodeSettings_set_ShowTextOnBottom(settings, is_text_below, NoError());
        BarcodeSettings_set_ShowTopText(settings, 1, NoError());
        BarcodeSettings_set_TopText(settings, "Pencil HB 1.49", NoError());
        BarcodeSettings_set_DpiX(settings, dpi, NoError());
        BarcodeSettings_set_DpiY(settings, dpi, NoError());
        BarcodeSettings_set_X(settings, c.X, NoError());
        BarcodeSettings_set_SupData(settings, c.AddOn, NoError());
        if (c.HasLogo) {
          const TavixHandle stream = Tavix_CreateStream(logo.data(), static_cast<int32_t>(logo.size()));
          BarcodeSettings_SetQRCodeLogoImageI(settings, stream, NoError());
          Tavix_FreeHandle(stream);
        }
        const std::string png = barcode.Png();
        const TavixHandle stream = Tavix_CreateStream(png.data(), static_cast<int32_t>(png.size()));
        EXPECT_THAT(TakeTexts(BarcodeScanner_ScanS(stream, NoError())), testing::UnorderedElementsAreArray(c.Texts))
            << c.Data << ", " << dpi << " dpi, text " << (is_text_below ? "below" : "above");
        Tavix_FreeHandle(stream);
      }
    }
  }
}

TEST(GeneratorExports, ServeManyThreads) {
  std::string logo = Barcode(BarCodeType_DataMatrix).Png();
  // Fonts of several families, pictures in and out, and a scan.
  auto draw = [&] {
    std::string images;
    for (const char* family : {"DejaVu Sans", "Liberation Serif", "No such family", "Liberation Mono"}) {
      for (int32_t type : {BarCodeType_Code128, BarCodeType_QRCode}) {
        Barcode barcode(type, "Ägäis 7");
        BarcodeSettings_set_ShowText(barcode.Settings, 1, NoError());
        BarcodeSettings_SetTextFont(barcode.Settings, family, 12, 1, NoError());
        TavixHandle stream = Tavix_CreateStream(logo.data(), static_cast<int32_t>(logo.size()));
        BarcodeSettings_SetQRCodeLogoImageI(barcode.Settings, stream, NoError());
        Tavix_FreeHandle(stream);
        std::string image = barcode.Png();
        stream = Tavix_CreateStream(image.data(), static_cast<int32_t>(image.size()));
        images += image + Take(BarcodeScanner_ScanOneS(stream, NoError()));
        Tavix_FreeHandle(stream);
      }
    }
    return images;
  };
  std::vector<std::string> images(8);
  std::vector<std::thread> threads;
  for (std::string& image : images) threads.emplace_back([&] { image = draw(); });
  for (std::thread& thread : threads) thread.join();
  EXPECT_THAT(images, ::testing::Each(draw()));
}

}  // namespace
}  // namespace tavix
