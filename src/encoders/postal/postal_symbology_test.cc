#include "encoders/postal/postal_symbology.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <memory>
#include <string>

#include "base/utf.h"
#include "encoders/postal/australia_post_symbology.h"
#include "encoders/postal/planet_symbology.h"
#include "encoders/postal/postnet_symbology.h"
#include "encoders/postal/royal_mail_symbology.h"
#include "encoders/postal/singapore_post_symbology.h"
#include "encoders/postal/usps_intelligent_mail_symbology.h"

namespace tavix {
namespace {

struct Drawn {
  std::string Bars;  // F, A, D and T
  std::string Shown;

  bool operator==(const Drawn&) const = default;
  friend std::ostream& operator<<(std::ostream& stream, const Drawn& drawn) {
    return stream << drawn.Bars << " \"" << drawn.Shown << '"';
  }
};

template <class Symbology>
Drawn Draw(const std::u16string& text, int australian_format = 11) {
  struct WithShownText : Symbology {
    using Symbology::GetTextWithChecksum;
    using Symbology::Symbology;
  };
  GeneratorContext context;
  context.Data = text;
  context.AustraliaPostFormatCode = australian_format;
  WithShownText symbology(context);
  const std::string pattern = symbology.Encode(text);
  Drawn drawn;
  for (size_t i = 0; i < pattern.size(); ++i) {
    if (i % 2 == 0) {
      drawn.Bars += pattern[i] == '1' ? 'F' : pattern[i];
    } else {
      EXPECT_EQ(pattern[i], '0');
    }
  }
  drawn.Shown = Utf16ToUtf8(symbology.GetTextWithChecksum());
  return drawn;
}

// The examples that the post publishes.
TEST(UspsIntelligentMailSymbology, DrawsThePublishedExamples) {
  struct Case {
    std::u16string Data;
    Drawn Expected;
  };
  const Case cases[] = {
      {u"01234567094987654321",
       {"ATTFATTDTTADTAATTDTDTATTDAFDDFADFDFTFFFFFTATFAAAATDFFTDAADFTFDTDT", "01 234 567094 987654321"}},
      {u"01 234 567094 987654321 01234",
       {"DTTAFADDTTFTDTFTFDTDDADADAFADFATDDFTAAAFDTTADFAAATDFDTDFADDDTDFFT", "01 234 567094 987654321 01234"}},
      {u"01234567094987654321012345678",
       {"ADFTTAFDTTTTFATTADTAAATFTFTATDAAAFDDADATATDTDTTDFDTDATADADTDFFTFA", "01 234 567094 987654321 01234 5678"}},
      {u"0123456709498765432101234567891",
       {"AADTFFDFTDADTAADAATFDTDDAAADDTDTTDAFADADDDTFFFDDTTTADFAAADFTDAADA", "01 234 567094 987654321 01234 5678 91"}},
  };
  for (const Case& c : cases) EXPECT_EQ(Draw<UspsIntelligentMailSymbology>(c.Data), c.Expected);
}

TEST(PostnetSymbology, EndsWithACheckDigitAndTallBars) {
  // 1 + 2 + ... + 9 + 0 + 1 = 46, check digit 4. Short bars are the lower part of tall ones.
  const std::string bars =
      "F"
      "DDDFF"
      "DDFDF"
      "DDFFD"
      "DFDDF"
      "DFDFD"
      "DFFDD"
      "FDDDF"
      "FDDFD"
      "FDFDD"
      "FFDDD"
      "DDDFF"
      "DFDDF"
      "F";
  EXPECT_EQ(Draw<PostnetSymbology>(u"12345-6789 01"), (Drawn{bars, "12345678901"}));
  EXPECT_EQ(Draw<PostnetSymbology>(u"1234567890155"), (Drawn{bars, "12345678901"}));

  std::string exchanged = bars;
  for (char& bar : exchanged) bar = bar == 'F' ? 'D' : 'F';
  exchanged.front() = exchanged.back() = 'F';
  EXPECT_EQ(Draw<PlanetSymbology>(u"12345678901"), (Drawn{exchanged, "12345678901"}));
  EXPECT_EQ(Draw<PlanetSymbology>(u"12345678901234").Shown, "1234567890123");
}

TEST(RoyalMailSymbology, AddsTheCheckCharacter) {
  const std::string bars = "AFTFTFDTADTAFDTFAFTADTFADTDAFDADAADDAF";
  EXPECT_EQ(Draw<RoyalMailSymbology>(u"SN34RD1A").Bars, bars);
  EXPECT_EQ(Draw<RoyalMailSymbology>(u"sn3 4rd 1a").Bars, bars);
  EXPECT_EQ(Draw<RoyalMailSymbology>(u"(SN34RD1AK)").Bars, bars);
  EXPECT_EQ(Draw<RoyalMailSymbology>(u"SN34RD (1A)").Bars, bars);
}

TEST(SingaporePostSymbology, DrawsSixDigitsAndTheCheckCharacter) {
  // Rows 1 1 2 2 2 2 and columns 1 2 3 4 3 4 of the square, sums 10 and 17: row 4, column 5.
  EXPECT_EQ(Draw<SingaporePostSymbology>(u"S(018989)"), (Drawn{"ATTFFTDAFTFDADATFTFDADATFFTDAF", "018989M"}));
  EXPECT_EQ(Draw<SingaporePostSymbology>(u"1234567").Shown, "1234562");
  EXPECT_EQ(Draw<SingaporePostSymbology>(u"12345").Shown, "012345W");
}

TEST(AustraliaPostSymbology, DrawsEveryFormat) {
  EXPECT_EQ(Draw<AustraliaPostSymbology>(u"39987520"),
            (Drawn{"ATFAFAAFTFTFDDDAADFDFFTTFDADATAFTFDAT", "11 39987520 50 25 52 50"}));

  // Format, delivery point, then the text of the customer with trackers up to the length of the format.
  const Drawn letters = Draw<AustraliaPostSymbology>(u"39987520Ab1 #z", 59);
  EXPECT_EQ(letters.Bars.size(), 52);
  EXPECT_EQ(letters.Bars.substr(2, 4), "ADTF");
  EXPECT_EQ(letters.Bars.substr(22, 16), "FFFFTFTFFFFTFATT");  // A 000, b 030, 1 300, space 003, # 013
  EXPECT_TRUE(letters.Shown.starts_with("59 39987520 Ab1 # "));
  const Drawn digits = Draw<AustraliaPostSymbology>(u"3998752012", 62);
  EXPECT_EQ(digits.Bars.size(), 67);
  EXPECT_EQ(digits.Bars.substr(2, 4), "DFFD");
  EXPECT_EQ(digits.Bars.substr(22, 31), "TFFTFA" + std::string(25, 'T'));
}

TEST(PostalSymbology, RefusesWhatNoSymbolCanHold) {
  for (const char16_t* text : {u"", u"0123456709498765432", u"05234567094987654321", u"01234567094987654321012345"}) {
    EXPECT_THROW(Draw<UspsIntelligentMailSymbology>(text), BarcodeException);
  }
  EXPECT_THROW(Draw<PostnetSymbology>(u"ZIP"), BarcodeException);
  EXPECT_THROW(Draw<PlanetSymbology>(u"-"), BarcodeException);
  EXPECT_THROW(Draw<RoyalMailSymbology>(u"()"), BarcodeException);
  EXPECT_THROW(Draw<SingaporePostSymbology>(u"S()"), BarcodeException);
  for (const char16_t* text : {u"3998752", u"3998752A", u"39987520A.C"}) {
    EXPECT_THROW(Draw<AustraliaPostSymbology>(text, 59), BarcodeException);
  }
}

// Whatever a caller asks for, sorting machines get what they can read.
TEST(PostalSymbology, BarsHaveTheSizesOfThePost) {
  struct Limits {
    double Min, Max;
  };
  struct Case {
    std::function<std::unique_ptr<SymbologyRenderer>(GeneratorContext)> Create;
    const char16_t* Data;
    size_t Bars;
    Limits BarWidth, BarsPerInch, Height;  // in millimeters
  };
  const auto make = []<class Symbology>(std::type_identity<Symbology>) {
    return [](GeneratorContext context) { return std::make_unique<Symbology>(std::move(context)); };
  };
  const Limits us_width = {0.381, 0.635};
  const Limits pitch = {20, 24};
  const Case cases[] = {
      {make(std::type_identity<PostnetSymbology>()), u"12345", 32, us_width, pitch, {2.92, 3.43}},
      {make(std::type_identity<PlanetSymbology>()), u"12345678901", 62, us_width, pitch, {2.92, 3.43}},
      {make(std::type_identity<UspsIntelligentMailSymbology>()),
       u"01234567094987654321",
       65,
       us_width,
       pitch,
       {3.175, 4.191}},
      {make(std::type_identity<RoyalMailSymbology>()), u"SN34RD1A", 38, {0.38, 0.635}, pitch, {4.22, 5.84}},
      {make(std::type_identity<SingaporePostSymbology>()), u"018989", 30, {0.4, 0.6}, {20, 32}, {4.2, 5.8}},
      {make(std::type_identity<AustraliaPostSymbology>()), u"39987520", 37, {0.4, 0.6}, {20, 32}, {4.2, 5.8}},
  };
  for (const Case& c : cases) {
    for (float dpi : {96, 200, 203, 300, 600, 1200}) {
      for (GraphicsUnit unit : {GraphicsUnit::Display, GraphicsUnit::Pixel, GraphicsUnit::Point, GraphicsUnit::Inch,
                                GraphicsUnit::Document, GraphicsUnit::Millimeter}) {
        for (float x : {0.02f, 0.6f, 2.0f, 6.0f, 50.0f}) {
          GeneratorContext context;
          context.Data = c.Data;
          context.Unit = unit;
          context.Resolution = {dpi, dpi};
          context.X = x;
          context.BarHeight = 7.5f * x;
          context.TextPosition = TextPosition::Hidden;
          context.Margins = {0, 0, 0, 0};
          const canvas::Bitmap image = c.Create(context)->Render();
          const double width = image.Width() * 25.4 / dpi / (2.0 * c.Bars - 1);
          const double height = image.Height() * 25.4 / dpi;
          const auto is_within = [](double value, Limits limits) {
            return value > limits.Min - 0.01 && value < limits.Max + 0.01;
          };
          EXPECT_TRUE(is_within(width, c.BarWidth) && is_within(25.4 / (2 * width), c.BarsPerInch) &&
                      is_within(height, c.Height))
              << c.Bars << " bars, " << dpi << " dpi, unit " << static_cast<int>(unit) << ", X " << x << ": " << width
              << " x " << height;
        }
      }
    }
  }
}

}  // namespace
}  // namespace tavix
