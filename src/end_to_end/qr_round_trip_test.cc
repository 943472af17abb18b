#include <gmock/gmock.h>

#include <cstring>
#include <set>
#include <string>
#include <vector>

#include "base/point.h"
#include "exports/round_trip_test_helpers.h"
#include "readers/qr/micro_qr_test_helpers.h"
#include "tavix/barcode_settings.h"
#include "tavix/size.h"

namespace tavix {
namespace {

using ::testing::ElementsAre;
using ::testing::ElementsAreArray;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAreArray;

enum Level { L, M, Q, H };

// A generator of symbols whose modules have a whole number of pixels.
class QrGenerator {
 public:
  QrGenerator(const std::string& text, Level level, int module_size) {
    const TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(NoError());
    BarcodeSettings_set_Type(settings, BarCodeType_QRCode, NoError());
    BarcodeSettings_set_Data(settings, text.c_str(), NoError());
    BarcodeSettings_set_QRCodeECL(settings, level, NoError());
    BarcodeSettings_set_ShowText(settings, false, NoError());
    BarcodeSettings_set_Unit(settings, 2, NoError());
    BarcodeSettings_set_X(settings, static_cast<float>(module_size), NoError());
    for (auto* set_margin : {BarcodeSettings_set_LeftMargin, BarcodeSettings_set_TopMargin,
                             BarcodeSettings_set_RightMargin, BarcodeSettings_set_BottomMargin}) {
      set_margin(settings, 0, NoError());
    }
    handle_ = BarCodeGenerator_CreateBarCodeGeneratorS(settings, NoError());
    Tavix_FreeHandle(settings);
  }
  ~QrGenerator() { Tavix_FreeHandle(handle_); }

  std::string DrawPng() const { return TakeBytes(BarCodeGenerator_GenerateImageBytes(handle_, NoError())); }
  std::string DrawPixels(int side) const {
    const TavixHandle size = Size_CreateWH(side, side, NoError());
    std::string pixels = TakeBytes(BarCodeGenerator_GenerateImageBytesB(handle_, size, NoError()));
    Tavix_FreeHandle(size);
    return pixels;
  }

 private:
  TavixHandle handle_;
};

int WidthOfPng(const std::string& png) { return static_cast<uint8_t>(png[18]) << 8 | static_cast<uint8_t>(png[19]); }

DrawnSymbol DrawModules(const std::string& text, Level level) {
  const QrGenerator generator(text, level, 1);
  const int side = WidthOfPng(generator.DrawPng());
  DrawnSymbol symbol{side, side, {}};
  const std::string pixels = generator.DrawPixels(symbol.Width);
  for (size_t i = 0; i < pixels.size(); i += 4) symbol.Modules.push_back(pixels[i] == 0);
  return symbol;
}

// A BMP file.
std::string ToFile(const Photograph& photograph) {
  const int row_bytes = (3 * photograph.Width + 3) / 4 * 4;
  std::string file(54 + static_cast<size_t>(row_bytes) * photograph.Height, '\0');
  auto write = [&](size_t place, int32_t value) { std::memcpy(&file[place], &value, 4); };
  file[0] = 'B';
  file[1] = 'M';
  write(2, static_cast<int32_t>(file.size()));
  write(10, 54);
  write(14, 40);
  write(18, photograph.Width);
  write(22, -photograph.Height);  // from the top
  write(26, 1 | 24 << 16);        // planes, bits a pixel
  for (int y = 0; y < photograph.Height; ++y) {
    for (int x = 0; x < photograph.Width; ++x) {
      std::memset(&file[54 + y * row_bytes + 3 * x], photograph.Grays[y * photograph.Width + x], 3);
    }
  }
  return file;
}

TEST(QrRoundTrip, EveryVersionIsReadAtTwoPixelsAModule) {
  // What versions 1 to 40 hold in byte mode, with the levels L, M, Q and H in turn.
  constexpr int kCapacities[] = {17,   26,   32,   34,  106,  106,  86,   84,   230,  213,  177,  155,  425, 362,
                                 292,  250,  644,  560, 442,  382,  929,  779,  611,  511,  1273, 1059, 805, 658,
                                 1628, 1370, 1030, 842, 2068, 1722, 1283, 1051, 2563, 2099, 1579, 1273};
  for (int version = 1; version <= 40; ++version) {
    const std::string text = MakeText(kCapacities[version - 1]);
    const Level level = static_cast<Level>((version - 1) % 4);
    const std::string png = QrGenerator(text, level, 2).DrawPng();
    EXPECT_EQ(WidthOfPng(png), 2 * (17 + 4 * version));
    EXPECT_THAT(ScanFile(png, BarCodeType_QRCode), ElementsAre(text)) << "version " << version;
  }
}

TEST(QrRoundTrip, EveryMaskIsRead) {
  std::set<int> masks;
  for (int i = 0; masks.size() < 8; ++i) {
    ASSERT_LT(i, 500) << "Only " << masks.size() << " masks are ever drawn.";
    const std::string text = "mask " + std::to_string(i);
    DrawnSymbol symbol = DrawModules(text, M);
    const int mask = (symbol.At(2, 8) * 4 + symbol.At(3, 8) * 2 + symbol.At(4, 8)) ^ 0b101;
    if (masks.insert(mask).second) {
      EXPECT_THAT(ScanFile(ToFile(TakePhotograph(symbol, {})), BarCodeType_QRCode), ElementsAre(text))
          << "mask " << mask;
    }
  }
}

TEST(QrRoundTrip, DamageIsRepairedUpToWhatTheLevelAllows) {
  // Version 1 has one block. Its codewords fill areas of 2 x 4 modules, from the lower right corner upwards, then
  // downwards beside that.
  constexpr Point kAreas[] = {{19, 17}, {19, 13}, {19, 9}, {17, 9}, {17, 13}, {17, 17}, {15, 17}, {15, 13}, {15, 9}};
  constexpr int kRepaired[] = {2, 4, 6, 8};  // codewords
  for (Level level : {L, M, Q, H}) {
    DrawnSymbol symbol = DrawModules("damage", level);
    ASSERT_EQ(symbol.Width, 21);
    for (int i = 0; i < kRepaired[level]; ++i) {
      for (int module = 0; module < 8; ++module) {
        symbol.At(kAreas[i].X + module % 2, kAreas[i].Y + module / 2) ^= 1;
      }
    }
    EXPECT_THAT(ScanFile(ToFile(TakePhotograph(symbol, {})), BarCodeType_QRCode), ElementsAre("damage"))
        << "level " << level;
  }
}

struct NamedView {
  const char* Name;
  tavix::View View;
};

TEST(QrRoundTrip, SymbolsOfAllSizesAreReadAsCamerasSeeThem) {
  constexpr NamedView kViews[] = {
      {"turned", {.ModuleSize = 2, .Angle = 17}},
      {"upside down", {.ModuleSize = 2.5, .Angle = 187}},
      {"turned to its corner", {.ModuleSize = 3, .Angle = 45}},
      {"at a slant", {.ModuleSize = 3, .Angle = 300, .Slant = 0.3}},
      {"blurred", {.ModuleSize = 3, .Angle = 5, .Blur = 0.5}},
      {"noisy", {.ModuleSize = 3, .Angle = 95, .Noise = 40}},
      {"in the shade", {.ModuleSize = 3, .Angle = 260, .Noise = 3, .Shade = 0.8}},
      {"all at once", {.ModuleSize = 5, .Angle = 140, .Slant = 0.2, .Blur = 0.4, .Noise = 10, .Shade = 0.5}},
  };
  for (int length : {10, 80, 400, 1800}) {  // versions 1, 5, 14 and 35
    const std::string text = MakeText(length);
    const DrawnSymbol symbol = DrawModules(text, length == 10 ? H : M);
    for (const NamedView& view : kViews) {
      EXPECT_THAT(ScanFile(ToFile(TakePhotograph(symbol, view.View)), BarCodeType_QRCode), ElementsAre(text))
          << symbol.Width << " modules, " << view.Name;
    }
  }
}

TEST(QrRoundTrip, ALogoInTheMiddleDoesNoHarm) {
  struct Case {
    Level level;
    double share;  // of the symbol's side
  };
  for (int length : {30, 300, 1000}) {
    for (const Case& c : {Case{M, 0.2}, Case{Q, 0.28}, Case{H, 0.33}}) {
      const std::string text = MakeText(length);
      DrawnSymbol symbol = DrawModules(text, c.level);
      const int logo = static_cast<int>(c.share * symbol.Width);
      const int start = (symbol.Width - logo) / 2;
      symbol.Fill(start, start, logo, 0);
      symbol.Fill(start + 1, start + 1, logo - 2, 1);
      EXPECT_THAT(ScanFile(ToFile(TakePhotograph(symbol, {.ModuleSize = 3, .Angle = 10})), BarCodeType_QRCode),
                  ElementsAre(text))
          << symbol.Width << " modules, level " << c.level;
    }
  }
}

TEST(QrRoundTrip, ASheetOfSymbolsGivesThemAll) {
  constexpr int kColumns = 6, kRows = 10;
  constexpr int kPitch = 25 + 4;  // the quiet zones of neighbours lie over each other
  std::vector<std::string> texts;
  DrawnSymbol sheet{kPitch * kRows, kPitch * kRows, std::vector<uint8_t>(kPitch * kRows * kPitch * kRows)};
  for (int i = 0; i < kColumns * kRows; ++i) {
    texts.push_back("label " + std::to_string(1000 + i));
    DrawnSymbol symbol = DrawModules(texts.back(), Q);
    ASSERT_LE(symbol.Width, 25);
    for (int y = 0; y < symbol.Width; ++y) {
      std::copy_n(&symbol.At(0, y), symbol.Width, &sheet.At(i % kColumns * kPitch, i / kColumns * kPitch + y));
    }
  }
  EXPECT_THAT(ScanFile(ToFile(TakePhotograph(sheet, {.ModuleSize = 3})), BarCodeType_QRCode), ElementsAreArray(texts));
  EXPECT_THAT(ScanFile(ToFile(TakePhotograph(sheet, {.ModuleSize = 2.5, .Angle = 8, .Blur = 0.3, .Noise = 10})),
                       BarCodeType_QRCode),
              UnorderedElementsAreArray(texts));
}

TEST(QrRoundTrip, MicroQrIsReadWhenItIsAskedFor) {
  // The standard's example: level L of the second size, 01234567.
  const DrawnSymbol symbol = DrawMicroQr(13, 0b101000010011001,
                                         "0100000000011000101011001100001100000000"
                                         "1000011000001101001000101010111000110000");
  const std::string file = ToFile(TakePhotograph(symbol, {.ModuleSize = 3, .Angle = 12}));
  EXPECT_THAT(ScanFile(file, BarCodeType_MicroQR), ElementsAre("01234567"));
  EXPECT_THAT(ScanFile(file, BarCodeType_QRCode), IsEmpty());
}

TEST(QrRoundTrip, TextsComeBackAsTheyWere) {
  for (const char* text : {"A", "\u00E9", "\u70B9 \u8317 \U0001F600", "HTTPS://EXAMPLE.COM/%41", "0012", "  x  "}) {
    EXPECT_THAT(ScanFile(QrGenerator(text, M, 3).DrawPng(), BarCodeType_QRCode), ElementsAre(text));
  }
}

}  // namespace
}  // namespace tavix
