#include "generator/bar_code_generator.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "base/exception.h"
#include "fonts/scaled_font.h"
#include "graphics/drawing_image.h"
#include "graphics/formats/image_decoder.h"

namespace tavix {
namespace {

constexpr uint32_t kBlack = 0xFF000000;
constexpr uint32_t kRed = 0xFFFF0000;

std::shared_ptr<BarcodeSettings> Settings() {
  auto settings = std::make_shared<BarcodeSettings>();
  settings->Data = u"123456";
  settings->ShowText = 0;
  return settings;
}

canvas::Bitmap Generate(std::shared_ptr<BarcodeSettings> settings) {
  canvas::Bitmap bitmap;
  ImageDecoder::Decode(BarCodeGenerator(std::move(settings)).GenerateImageBytes(), bitmap);
  return bitmap;
}

// The first and last row and column that hold a pixel of the color; all -1 without any.
struct Box {
  int Left = -1, Top = -1, Right = -1, Bottom = -1;
  bool operator==(const Box&) const = default;
};

Box FindColor(const canvas::Bitmap& bitmap, uint32_t color) {
  Box box;
  for (int y = 0; y < bitmap.Height(); ++y) {
    for (int x = 0; x < bitmap.Width(); ++x) {
      if (bitmap.GetColor(x, y) != color) continue;
      if (box.Top < 0) box = {x, y, x, y};
      box.Left = std::min(box.Left, x);
      box.Right = std::max(box.Right, x);
      box.Bottom = y;
    }
  }
  return box;
}

TEST(BarCodeGenerator, SizesFollowUnitAndResolution) {
  auto settings = Settings();
  canvas::Bitmap small = Generate(settings);
  EXPECT_EQ(small.Width(), 166);
  EXPECT_EQ(small.Height(), 64);
  EXPECT_EQ(FindColor(small, kBlack), (Box{15, 4, 15 + 68 * 2 - 1, 4 + 56 - 1}));

  settings->DpiX = 0;  // counts as 96 in both directions
  settings->DpiY = 300;
  EXPECT_EQ(Generate(settings).Height(), 64);

  settings->DpiX = 300;
  canvas::Bitmap large = Generate(settings);
  EXPECT_EQ(large.Width(), 570);
  EXPECT_EQ(large.Height(), 201);
}

// Also when width and height of the image are no whole numbers before they are rounded.
TEST(BarCodeGenerator, BorderLiesOnTheEdges) {
  for (float dpi : {96.0f, 300.0f}) {
    for (float border_width : {0.001f, 0.1f, 0.4f, 1.0f}) {
      for (float margin : {1.0f, 1.05f, 1.1f, 1.15f, 1.2f}) {
        auto settings = Settings();
        settings->DpiX = settings->DpiY = dpi;
        settings->LeftMargin = settings->TopMargin = margin;
        settings->HasBorder = 1;
        settings->BorderWidth = border_width;
        settings->BorderColor = Color::FromArgb(kRed);
        canvas::Bitmap bitmap = Generate(settings);

        int width = std::max(1, static_cast<int>(std::lround(border_width * dpi / 25.4f)));
        int different = 0;
        for (int y = 0; y < bitmap.Height(); ++y) {
          for (int x = 0; x < bitmap.Width(); ++x) {
            bool is_border = std::min({x, y, bitmap.Width() - 1 - x, bitmap.Height() - 1 - y}) < width;
            different += (bitmap.GetColor(x, y) == kRed) != is_border;
          }
        }
        EXPECT_EQ(different, 0) << dpi << ' ' << border_width << ' ' << margin;
      }
    }
  }
}

TEST(BarCodeGenerator, FixedImagesHoldTheSymbolInTheMiddle) {
  auto settings = Settings();
  settings->Unit = GraphicsUnit::Pixel;
  settings->X = 2;
  settings->BarHeight = 50;
  settings->AutoResize = 0;
  settings->HasBorder = 1;
  settings->BorderWidth = 5;
  settings->BorderColor = Color::FromArgb(kRed);
  struct Case {
    float Width, Height;
    Box Bars;
  };
  for (const Case& c : {Case{200, 100, {32, 25, 167, 74}}, Case{140, 54, {2, 2, 137, 51}},
                        Case{100, 40, {5, 5, 94, 39}}}) {  // too small: the symbol begins behind the border
    settings->ImageWidth = c.Width;
    settings->ImageHeight = c.Height;
    canvas::Bitmap bitmap = Generate(settings);
    EXPECT_EQ(bitmap.Width(), c.Width);
    EXPECT_EQ(bitmap.Height(), c.Height);
    EXPECT_EQ(FindColor(bitmap, kBlack), c.Bars) << c.Width;
  }
}

TEST(BarCodeGenerator, TextsStandInOrderInsideTheBorder) {
  for (float dpi : {96.0f, 300.0f}) {
    auto settings = Settings();
    settings->DpiX = settings->DpiY = dpi;
    settings->HasBorder = settings->ShowText = settings->ShowTopText = settings->ShowBottomText = 1;
    settings->BorderColor = Color::FromArgb(0xFF123456);
    settings->TopText = u"EEE\nEEE";
    settings->BottomText = u"EEE\nEEE\nEEE\nEEE";
    settings->TopTextColor = Color::FromArgb(kRed);
    settings->FontColor = Color::FromArgb(0xFF0000FF);
    settings->BottomTextColor = Color::FromArgb(0xFF008000);
    settings->TextFont = MakeFont(u"DejaVu Sans", 20, 0);
    canvas::Bitmap bitmap = Generate(settings);

    int border = static_cast<int>(std::lround(dpi / 25.4f));
    Box top = FindColor(bitmap, kRed);
    Box text = FindColor(bitmap, 0xFF0000FF);
    Box bars = FindColor(bitmap, kBlack);
    Box bottom = FindColor(bitmap, 0xFF008000);
    EXPECT_GE(top.Top, border);
    EXPECT_LT(top.Bottom, text.Top);
    EXPECT_LT(text.Bottom, bars.Top);
    EXPECT_EQ(bars.Bottom - bars.Top + 1, static_cast<int>(15 * dpi / 25.4f));
    EXPECT_LT(bars.Bottom, bottom.Top);
    EXPECT_LT(bottom.Bottom, bitmap.Height() - border);
    EXPECT_GT(top.Bottom - top.Top, 30);  // two lines

    settings->ShowTextOnBottom = 1;
    bitmap = Generate(settings);
    text = FindColor(bitmap, 0xFF0000FF);
    EXPECT_GT(text.Top, FindColor(bitmap, kBlack).Bottom);
    EXPECT_GT(FindColor(bitmap, 0xFF008000).Top, text.Bottom);
  }
}

// In an image of fixed size the captions take the room that the symbol leaves.
TEST(BarCodeGenerator, CaptionsLeaveTheBarsOfATightImageWhole) {
  auto settings = Settings();
  settings->Unit = GraphicsUnit::Pixel;
  settings->X = 2;
  settings->BarHeight = 60;
  settings->AutoResize = 0;
  settings->ImageWidth = 200;
  settings->TopText = settings->BottomText = u"EEE";
  settings->TopTextColor = Color::FromArgb(kRed);
  settings->BottomTextColor = Color::FromArgb(0xFF008000);
  for (bool has_bottom_text : {false, true}) {
    settings->ShowTopText = 1;
    settings->ShowBottomText = has_bottom_text;
    for (int height = has_bottom_text ? 110 : 85; height < 200; height += 5) {
      settings->ImageHeight = static_cast<float>(height);
      canvas::Bitmap bitmap = Generate(settings);
      Box bars = FindColor(bitmap, kBlack);
      ASSERT_EQ(bars.Bottom - bars.Top + 1, 60) << height;
      ASSERT_GT(bars.Top, FindColor(bitmap, kRed).Bottom) << height;
      if (has_bottom_text) {
        ASSERT_LT(bars.Bottom, FindColor(bitmap, 0xFF008000).Top) << height;
      }
    }
  }
}

// A text that does not fit into one line needs more height; the bars keep theirs.
TEST(BarCodeGenerator, WrappedTextLeavesTheBarsWhole) {
  auto settings = Settings();
  settings->Data = u"12 34 56";
  settings->ShowText = settings->HasBorder = 1;
  settings->BorderWidth = 5;
  settings->BorderColor = settings->FontColor = Color::FromArgb(kRed);
  for (float size = 20; size < 60; size += 1) {
    settings->TextFont = MakeFont(u"DejaVu Sans", size, 0);
    canvas::Bitmap bitmap = Generate(settings);
    Box bars = FindColor(bitmap, kBlack);
    ASSERT_EQ(bars.Bottom - bars.Top + 1, 56) << size;
    ASSERT_LT(bars.Bottom, bitmap.Height() - 18) << size;
  }
}

TEST(BarCodeGenerator, QuarterTurnsMovePixels) {
  auto settings = Settings();
  canvas::Bitmap upright = Generate(settings);
  settings->Rotate = 90;
  canvas::Bitmap turned = Generate(settings);
  ASSERT_EQ(turned.Width(), 64);
  ASSERT_EQ(turned.Height(), 166);
  for (int y = 0; y < 166; ++y) {
    for (int x = 0; x < 64; ++x) ASSERT_EQ(turned.GetColor(x, y), upright.GetColor(y, 63 - x));
  }

  auto bytes = [&](float angle) {
    settings->Rotate = angle;
    return BarCodeGenerator(settings).GenerateImageBytes();
  };
  EXPECT_EQ(bytes(-90), bytes(270));
  EXPECT_EQ(bytes(-450), bytes(270));
  EXPECT_EQ(bytes(0.5f), bytes(0));
  settings->Rotate = 45;
  EXPECT_EQ(Generate(settings).Width(), 163);  // (166 + 64) / sqrt(2)
}

TEST(BarCodeGenerator, FailuresNameTheSetting) {
  constexpr float kNan = std::numeric_limits<float>::quiet_NaN();
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  struct Case {
    const char* Name;
    std::function<void(BarcodeSettings&)> Set;
  };
  const Case cases[] = {
      {"Data", [](auto& s) { s.Data.clear(); }},
      {"X", [](auto& s) { s.X = 0; }},
      {"X", [](auto& s) { s.X = kNan; }},
      {"BarHeight", [](auto& s) { s.BarHeight = -0.5f; }},
      {"WideNarrowRatio", [](auto& s) { s.WideNarrowRatio = 0; }},
      {"TextMargin", [](auto& s) { s.TextMargin = -1; }},
      {"BorderWidth", [](auto& s) { s.BorderWidth = kNan; }},
      {"LeftMargin", [](auto& s) { s.LeftMargin = -1; }},
      {"DpiX", [](auto& s) { s.DpiX = kInfinity; }},
      {"DpiY", [](auto& s) { s.DpiY = -96; }},
      {"Rotate", [](auto& s) { s.Rotate = kInfinity; }},
      {"MicroQR", [](auto& s) { s.Type = BarCodeType::MicroQR; }},
      {"UseChecksum", [](auto& s) { s.UseChecksum = CheckSumMode::Refused; }},
      {"font size", [](auto& s) { s.ShowText = 1, s.TextFont = MakeFont(u"DejaVu Sans", 1e9f, 0); }},
      {"font size", [](auto& s) { s.ShowText = 1, s.TextFont = MakeFont(u"DejaVu Sans", -8, 0); }},
      // A letter a line, each 9,000 pixels high.
      {"font size",
       [](auto& s) {
         s.ShowTopText = 1, s.TopText.assign(200, u'a'), s.TopTextFont = MakeFont(u"DejaVu Sans", 6000, 0);
       }},
      {"ImageWidth", [](auto& s) { s.AutoResize = 0, s.ImageWidth = 0; }},
      // 66 gigabytes of pixels.
      {"BarHeight", [](auto& s) { s.X = s.BarHeight = 1e30f, s.Data = std::u16string(1500, u'a'); }},
  };
  for (const Case& c : cases) {
    auto settings = Settings();
    c.Set(*settings);
    try {
      BarCodeGenerator(settings).GenerateImageBytes();
      ADD_FAILURE() << c.Name;
    } catch (const Exception& failure) {
      EXPECT_THAT(failure.Message(), testing::HasSubstr(c.Name));
    }
  }
}

// The first and the last black pixel of a row.
std::pair<int, int> BarsInRow(const std::vector<uint8_t>& pixels, int width, int y) {
  const uint8_t* row = pixels.data() + size_t{4} * width * y;
  int first = 0;
  while (row[4 * first] != 0) ++first;
  int last = width - 1;
  while (row[4 * last] != 0) --last;
  return {first, last};
}

TEST(BarCodeGenerator, KeepsTheProportionsOfStackedRowsInARequestedSize) {
  auto settings = Settings();
  settings->Type = BarCodeType::Pdf417;
  settings->ShowText = 0;
  settings->Unit = GraphicsUnit::Pixel;
  settings->X = 1;
  settings->Y = 3;
  const int width = 1200, height = 900;
  std::vector<uint8_t> pixels = BarCodeGenerator(settings).GeneratePixels({width, height});
  const auto is_black = [&](int x, int y) { return pixels[size_t{4} * (width * y + x)] == 0; };
  // The start pattern, a bar of eight modules, is as high as the symbol, which has three rows or more.
  const int left = BarsInRow(pixels, width, height / 2).first;
  int module = 0;
  while (is_black(left + 8 * module, height / 2)) ++module;
  int rows = 0;
  for (int y = 0; y < height; ++y) rows += is_black(left, y);
  EXPECT_GT(module, 1);
  EXPECT_EQ(rows % (3 * module), 0);
}

// Scanners find the end of a symbol by the space behind it.
TEST(BarCodeGenerator, KeepsTheSpaceBeforeAnAddOnInARequestedSize) {
  auto settings = Settings();
  settings->Type = BarCodeType::EAN13;
  settings->Data = u"590123412345";
  settings->SupData = u"12";
  settings->Unit = GraphicsUnit::Pixel;
  settings->X = 2;
  settings->SupSpace = 14;  // seven modules
  settings->BarHeight = 100;
  const int width = 1500, height = 300;
  std::vector<uint8_t> pixels = BarCodeGenerator(settings).GeneratePixels({width, height});
  const auto is_black = [&](int x) { return pixels[size_t{4} * (width * height / 2 + x)] == 0; };
  const int left = BarsInRow(pixels, width, height / 2).first;
  int module = 0;
  while (is_black(left + module)) ++module;
  EXPECT_GT(module, 2);
  int space = 0;
  while (!is_black(left + 95 * module + space)) ++space;
  EXPECT_EQ(space, 7 * module);
}

TEST(BarCodeGenerator, FillsARequestedSize) {
  auto settings = Settings();
  settings->Unit = GraphicsUnit::Pixel;
  settings->X = 2;
  settings->BackColor = Color::FromArgb(0xFFFFEEDD);
  std::vector<uint8_t> pixels = BarCodeGenerator(settings).GeneratePixels({1800, 1800});
  ASSERT_EQ(pixels.size(), size_t{4} * 1800 * 1800);
  EXPECT_EQ((std::vector<uint8_t>(pixels.begin(), pixels.begin() + 4)), (std::vector<uint8_t>{0xFF, 0xEE, 0xDD, 0xFF}));
  // Modules of 25 pixels, in the middle.
  EXPECT_EQ(BarsInRow(pixels, 1800, 900), (std::pair{50, 50 + 68 * 25 - 1}));
  // A pixel less than symbol and margins take at modules of 2 pixels: the margin gives way, not the modules.
  EXPECT_EQ(BarsInRow(BarCodeGenerator(settings).GeneratePixels({143, 100}), 143, 50), (std::pair{4, 4 + 68 * 2 - 1}));

  // Smaller than at the module width of the settings, and turned.
  settings->X = 5;
  settings->Rotate = 90;
  EXPECT_EQ(BarCodeGenerator(settings).GeneratePixels({60, 200}).size(), size_t{4} * 60 * 200);
  EXPECT_THROW(BarCodeGenerator(settings).GeneratePixels({60, 60}), BarcodeException);
  EXPECT_THROW(BarCodeGenerator(settings).GeneratePixels({0, 60}), BarcodeException);
  EXPECT_THROW(BarCodeGenerator(settings).GeneratePixels({2'000'000'000, 2'000'000'000}), BarcodeException);
  settings->Unit = GraphicsUnit::Inch;
  settings->LeftMargin = settings->RightMargin = settings->DpiX = 1'000'000;
  EXPECT_THROW(BarCodeGenerator(settings).GeneratePixels({1, 1}), BarcodeException);
}

TEST(BarCodeGenerator, CopySettingsTakesTheDataInUse) {
  BarcodeSettings source, target;
  source.Type = BarCodeType::QRCode;
  source.Data2D = u"ABC";
  source.X = 7;
  source.BottomText = u"no";
  BarCodeGenerator::CopySettings(target, source);
  EXPECT_EQ(target.Data, u"ABC");
  EXPECT_EQ(target.X, 7);
  EXPECT_EQ(target.Type, BarCodeType::Code128);
  EXPECT_EQ(target.BottomText, u"");
}

}  // namespace
}  // namespace tavix
