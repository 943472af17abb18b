#include "encoders/common/symbology_renderer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "encoders/common/supplement_encoder.h"
#include "encoders/common/unit_converter.h"
#include "graphics/drawing_image.h"

namespace tavix {
namespace {

// Draws a given pattern, with bars of four heights.
class PatternSymbology : public SymbologyRenderer {
 public:
  PatternSymbology(GeneratorContext context, std::string pattern)
      : SymbologyRenderer(std::move(context)), pattern_(std::move(pattern)) {}
  std::string Encode(const std::u16string&) override { return pattern_; }

 protected:
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override {
    SymbologyRenderer::MeasureBars(settings, layout);
    layout.ShortBarHeight = 2;
    layout.BarOffset = 3;
  }

 private:
  std::string pattern_;
};

GeneratorContext PixelContext() {
  GeneratorContext context;
  context.Data = u"1";
  context.Unit = GraphicsUnit::Pixel;
  context.X = 1;
  context.BarHeight = 8;
  context.Margins = {0, 0, 0, 0};
  context.TextPosition = TextPosition::Hidden;
  return context;
}

std::vector<std::string> Rows(const canvas::Bitmap& bitmap) {
  std::vector<std::string> rows;
  for (int y = 0; y < bitmap.Height(); ++y) {
    std::string& row = rows.emplace_back();
    for (int x = 0; x < bitmap.Width(); ++x) row += bitmap.GetColor(x, y) == 0xFF000000 ? '#' : '.';
  }
  return rows;
}

TEST(SymbologyRenderer, DrawsEveryElement) {
  EXPECT_EQ(Rows(PatternSymbology(PixelContext(), "120*130A0D0T0.").Render()),
            (std::vector<std::string>{
                "####....#...#......",  //
                "####....#...#......",  //
                "####....#...#......",  //
                "####....#...#.#.#..",  //
                "####....#...#.#.#..",  //
                "####....#.....#....",  //
                "####....#.....#...#",  //
                "####....#.....#...#",
            }));
  GeneratorContext context = PixelContext();
  context.BarHeight = 1;
  EXPECT_EQ(Rows(PatternSymbology(context, "101\n011\n").Render()), (std::vector<std::string>{"#.#", ".##"}));
  EXPECT_THROW(PatternSymbology(context, "1x1").Render(), BarcodeException);
  EXPECT_THROW(PatternSymbology(context, "").Render(), BarcodeException);
}

TEST(SymbologyRenderer, WideElementsAreWholeModules) {
  for (auto [ratio, width] : {std::pair{2.4f, 4}, {2.5f, 6}, {3.0f, 6}, {1.5f, 4}}) {
    GeneratorContext context = PixelContext();
    context.X = 2.9f;
    context.WideNarrowRatio = ratio;
    EXPECT_EQ(PatternSymbology(context, "2").Render().Width(), width) << ratio;
  }
}

// Patterns of the published add-on: start guard 1011, then digits in odd (A) or even (B) parity with 01 in between.
TEST(SupplementEncoder, EncodesTwoAndFiveDigits) {
  EXPECT_EQ(SupplementEncoder::Encode(u"53"),
            "1011"
            "0110001"
            "01"
            "0100001");  // 53 modulo 4 = 1: odd, even
  // 3 * (5 + 4 + 5) + 9 * (2 + 9) = 141: parity of 1, even odd even odd odd.
  EXPECT_EQ(SupplementEncoder::Encode(u"52495"),
            "1011"
            "0111001"
            "01"
            "0010011"
            "01"
            "0011101"
            "01"
            "0001011"
            "01"
            "0110001");
  EXPECT_EQ(SupplementEncoder::Encode(u""), "");
  EXPECT_THROW(SupplementEncoder::Encode(u"+5"), BarcodeException);
  EXPECT_THROW(SupplementEncoder::Encode(u"1234x"), BarcodeException);

  EXPECT_EQ(SupplementEncoder::Normalize(u"7"), u"70");
  EXPECT_EQ(SupplementEncoder::Normalize(u"1234"), u"12");
  EXPECT_EQ(SupplementEncoder::Normalize(u"123456"), u"12345");
}

TEST(UnitConverter, ConvertsEveryUnit) {
  struct Case {
    GraphicsUnit Unit;
    float Value, Pixels, Millimeters, Inches;
  };
  for (const Case& c : {Case{GraphicsUnit::Display, 75, 300, 25.425f, 1}, Case{GraphicsUnit::Pixel, 300, 300, 25.4f, 1},
                        Case{GraphicsUnit::Point, 10, 41.666668f, 3.53f, 10 / 72.0f},
                        Case{GraphicsUnit::Inch, 2, 600, 50.8f, 2}, Case{GraphicsUnit::Document, 300, 300, 25.5f, 1},
                        Case{GraphicsUnit::Millimeter, 25.4f, 300, 25.4f, 1}, Case{GraphicsUnit(0), 10, 10, 0, 0}}) {
    EXPECT_FLOAT_EQ(UnitConverter::ToPixels(c.Unit, 300, c.Value), c.Pixels);
    EXPECT_FLOAT_EQ(UnitConverter::ToMillimeters(c.Unit, 300, c.Value), c.Millimeters);
    EXPECT_FLOAT_EQ(UnitConverter::ToInches(c.Unit, 300, c.Value), c.Inches);
  }
}

}  // namespace
}  // namespace tavix
