#include "fonts/opentype/font_face.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "base/exception.h"
#include "fonts/opentype/font_style_set.h"
#include "fonts/opentype/font_test_helpers.h"

namespace tavix {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::shared_ptr<const FontFace> LoadBytes(const std::string& bytes, int32_t collection_index = 0) {
  return std::make_shared<const FontFace>(std::make_shared<const FontFile>(ToBytes(bytes)), collection_index);
}
std::shared_ptr<const FontFace> Load(const TestFont& font) { return LoadBytes(font.Build()); }

TEST(FontFace, TakesItsStyleFromTheSelectionBitsOrElseFromTheHeader) {
  struct Case {
    uint16_t Selection, MacStyle;
    std::u16string Subfamily;
    int32_t Style;
  };
  for (const Case& c : {
           Case{0x40, 3, u"Regular", FontStyle::Regular},
           Case{0x20, 0, u"", FontStyle::Bold},
           Case{0x33, 0, u"", FontStyle::Bold | FontStyle::Italic | FontStyle::Underline | FontStyle::Strikeout},
           Case{0, 3, u"", FontStyle::Bold | FontStyle::Italic},
           Case{0x40, 0, u"Semibold ITALIC", FontStyle::Bold | FontStyle::Italic},
       }) {
    auto face = Load({.Subfamily = c.Subfamily, .MacStyle = c.MacStyle, .Selection = c.Selection});
    EXPECT_EQ(face->Style, c.Style) << c.Selection << " " << c.MacStyle;
  }
  EXPECT_FALSE(Load({.Weight = 600})->IsHeavy);
  EXPECT_TRUE(Load({.Weight = 700})->IsHeavy);
  EXPECT_TRUE(Load({.UnicodeRange2 = 1 << 27})->IsEastAsian);
}

TEST(FontFace, ChoosesItsNamesByPlatformAndLanguage) {
  auto family_names = [](std::vector<TestFont::Name> names) {
    names.push_back({3, 1, 1033, 4, Utf16Be(u"Full")});
    return Load({.Names = std::move(names)})->FamilyNames;
  };
  std::string german = Utf16Be(u"Schrift"), english = Utf16Be(u"Type");
  EXPECT_THAT(family_names({{3, 1, 1031, 1, german}, {3, 1, 1033, 1, english}}), ElementsAre(u"Type", u"Schrift"));
  EXPECT_THAT(family_names({{3, 1, 1031, 1, german}, {0, 3, 0, 1, english}}), ElementsAre(u"Schrift"));
  EXPECT_THAT(family_names({{3, 1, 1033, 1, ""}, {1, 0, 0, 1, "Caf\xE9 \x80"}}), ElementsAre(u"Café €"));
  EXPECT_THAT(family_names({{3, 4, 1033, 1, german}, {0, 3, 0, 1, english}}), ElementsAre(u"Type"));
}

TEST(FontFace, TakesTheLineOfItsSystemOrTheTypographicOne) {
  TestFont font = {.Hhea = {800, -200, 300}, .Typographic = {750, -250, 90}, .Windows = {900, 200}};
  EXPECT_EQ(Load(font)->Metrics, (FontLineMetrics{900, 200, 1300}));  // 300 - (1100 - 1000) are left of the gap
  EXPECT_EQ(Load(font)->DrawingMetrics, (FontLineMetrics{800, 200, 1300}));
  font.Hhea[2] = 50;
  EXPECT_EQ(Load(font)->Metrics, (FontLineMetrics{900, 200, 1100}));  // nothing is left
  font.Selection = 0x80;
  EXPECT_EQ(Load(font)->Metrics, (FontLineMetrics{750, 250, 1090}));
}

TEST(FontFace, MeasuresTextsByCodePoints) {
  auto face = Load({.Glyphs = {{U'A', 1}, {U'V', 2}, {U'\U0001F600', 2}}});
  EXPECT_FLOAT_EQ(face->MeasureWidth(u"AV", 10), 12.5f);
  EXPECT_FLOAT_EQ(face->MeasureWidth(u"A\U0001F600", 10), 12.5f);
  EXPECT_FLOAT_EQ(face->MeasureWidth(u"A?", 10), 11);  // the second is the missing-glyph box
  EXPECT_EQ(face->MeasureWidth(u"", 10), 0);
  EXPECT_TRUE(face->HasGlyph(U'\U0001F600'));
  EXPECT_FALSE(face->HasGlyph(U'?'));

  // A box of 600 units stands for 0.6 of the size.
  EXPECT_EQ(Load({.UnitsPerEm = 2048, .Widths = {600, 600}, .Glyphs = {{U'A', 1}}})->GetAdvance(U'?'), 1228);
  EXPECT_EQ(Load({.UnitsPerEm = 2048, .Widths = {600, 600}, .Glyphs = {{U'A', 1}}})->GetAdvance(U'A'), 600);
}

TEST(FontFace, FindsTheSignsOfSymbolFontsByTheirLetters) {
  auto face = Load({.Glyphs = {{0xF041, 1}}, .IsSymbol = true});
  EXPECT_TRUE(face->HasGlyph(U'A'));
  EXPECT_TRUE(face->HasGlyph(0xF041));
  EXPECT_FALSE(face->HasGlyph(U'B'));
  EXPECT_TRUE(face->IsSymbol);

  // By the bytes of Windows texts: the euro sign is 0x80, alef 0xE0. Some fonts have the bytes themselves.
  face = Load({.Glyphs = {{0xF080, 1}, {0xF0E0, 2}}, .IsSymbol = true});
  EXPECT_TRUE(face->HasGlyph(U'€') && face->HasGlyph(U'א'));
  EXPECT_TRUE(Load({.Glyphs = {{0x41, 1}}, .IsSymbol = true})->HasGlyph(0xF041));
}

TEST(FontFace, TakesSimilarCharactersForMissingOnes) {
  auto face = Load({.Widths = {500, 300, 350}, .Glyphs = {{U' ', 1}, {U'•', 2}, {U'à', 2}}});
  EXPECT_EQ(face->GetAdvance(0x2003), 300);  // em space
  EXPECT_EQ(face->GetAdvance(0xF0B7), 350);  // the bullet of Windows texts
  EXPECT_FALSE(face->HasGlyph(U'א'));        // bytes count in symbol fonts alone
  EXPECT_FALSE(face->IsSymbol);
}

TEST(FontFace, NamesTheCharacterOfAGlyph) {
  auto face = Load({.Glyphs = {{U'A', 1}, {U'a', 1}, {U'V', 2}}});
  EXPECT_EQ(face->GetCharacter(1), U'A');
  EXPECT_EQ(face->GetCharacter(2), U'V');
  EXPECT_EQ(face->GetCharacter(0), 0u);
  EXPECT_EQ(face->GetCharacter(70000), 0u);
}

TEST(FontFace, GivesOutlinesInFontUnits) {
  using Verb = GlyphOutline::Verb;
  auto face = Load({.Widths = {500, 601}, .Glyphs = {{U'A', 1}}});
  const GlyphOutline& outline = face->GetOutline(U'A');
  // The curve passes halfway between two control points, also when that is no whole unit.
  EXPECT_THAT(outline.Verbs,
              ElementsAre(Verb::Move, Verb::Quadratic, Verb::Quadratic, Verb::Quadratic, Verb::Quadratic));
  PointF left = {0, 300.5f}, bottom = {300.5f, 0}, right = {601, 300.5f}, top = {300.5f, 601};
  EXPECT_THAT(outline.Points, ElementsAre(left, PointF{0, 0}, bottom, PointF{601, 0}, right, PointF{601, 601}, top,
                                          PointF{0, 601}, left));
  EXPECT_EQ(outline.Left, 0);
  EXPECT_EQ(outline.Top, 601);

  EXPECT_EQ(&face->GetOutline(U'A'), &outline);
  EXPECT_EQ(face->GetOutline(U'?').Right, 500);
  const GlyphOutline& bold = face->GetOutline(U'A', true);
  EXPECT_NEAR(bold.Right - bold.Left, 601 + 1000 / 24.0, 3);
}

TEST(FontFace, IsRefusedWithAReason) {
  auto reason = [](const std::string& bytes) -> std::string {
    try {
      LoadBytes(bytes);
      return "loaded";
    } catch (const InvalidOperationException& refusal) {
      return refusal.Message();
    }
  };
  EXPECT_EQ(reason(TestFont().Build()), "loaded");
  EXPECT_EQ(reason(TestFont{.LeftOut = "post"}.Build()), "loaded");
  EXPECT_THAT(reason(""), HasSubstr("not a TrueType"));
  EXPECT_THAT(reason("Fonts are kept in this folder."), HasSubstr("not a TrueType"));
  EXPECT_THAT(reason(TestFont{.LeftOut = "OS/2"}.Build()), HasSubstr("OS/2"));
  EXPECT_THAT(reason(TestFont{.LeftOut = "cmap"}.Build()), HasSubstr("characters"));
  EXPECT_THAT(reason(TestFont{.LeftOut = "name"}.Build()), HasSubstr("name"));
  EXPECT_THAT(reason(TestFont{.Windows = {0, 0}}.Build()), HasSubstr("height"));
  EXPECT_THROW(FontFile("/usr/share/fonts"), IOException);
  EXPECT_THROW(FontFile("/usr/share/fonts/missing.ttf"), IOException);
}

// Every byte of a font may be wrong: it loads or is refused, and what loads can be asked anything.
TEST(FontFace, SurvivesDamagedFiles) {
  int loaded = 0;
  auto use = [&](const std::string& bytes) {
    for (int32_t i = 0; i < 2; ++i) {
      try {
        auto face = LoadBytes(bytes, i);
        EXPECT_GT(face->UnitsPerEm, 0);
        EXPECT_TRUE(std::isfinite(face->MeasureWidth(u"AV?", 12)));
        face->GetOutline(U'A');
        face->GetOutline(U'V', true);
        ++loaded;
      } catch (const InvalidOperationException&) {
      }
    }
  };
  std::string collection = BuildTestCollection({{.Family = u"First"}, {.Family = u"Second"}});
  for (size_t size = 0; size < collection.size(); size += 3) use(collection.substr(0, size));
  std::mt19937 random(1);
  for (int i = 0; i < 3000; ++i) {
    std::string damaged = collection;
    for (int change = 0; change < 1 + i % 4; ++change) damaged[random() % damaged.size()] = static_cast<char>(random());
    use(damaged);
  }
  EXPECT_GT(loaded, 1000);
}

TEST(FontStyleSet, FindsTheClosestFace) {
  auto regular = Load(TestFont{.Selection = 0x40});
  auto bold = Load(TestFont{.Selection = 0x20});
  auto italic = Load(TestFont{.Selection = 0x01});
  FontStyleSet family({regular, bold});
  EXPECT_EQ(family.FindFace(FontStyle::Bold), bold);
  EXPECT_EQ(family.FindFace(FontStyle::Bold | FontStyle::Underline), bold);
  EXPECT_EQ(family.FindFace(FontStyle::Bold | FontStyle::Italic | FontStyle::Strikeout), bold);
  EXPECT_EQ(family.FindFace(FontStyle::Italic), regular);
  EXPECT_EQ(FontStyleSet({italic}).FindFace(FontStyle::Regular), italic);
  EXPECT_EQ(FontStyleSet({}).FindFace(FontStyle::Regular), nullptr);
}

}  // namespace
}  // namespace tavix
