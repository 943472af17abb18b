#include "fonts/scaled_font.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "fonts/font_collection.h"

namespace tavix {
namespace {

TEST(ScaledFontTest, EastAsianFacesGetRoomierLines) {
  FontFaceInfo face;
  face.UnitsPerEm = 1000;
  face.IsEastAsian = true;
  struct Case {
    FontLineMetrics Metrics;
    bool Adjust;
    float Ascent, Descent, LineSpacing;
  };
  for (const Case& c : {Case{{880, 120, 1000}, true, 8.8f, 2.4f, 13},  // nothing above the em square: 0.3 em between
                        Case{{1000, 300, 1300}, true, 11.5f, 4.5f, 16.9f},  // 300 above it, split
                        Case{{880, 120, 1000}, false, 8.8f, 1.2f, 10}}) {
    face.Metrics = c.Metrics;
    const ScaledLineMetrics metrics(face, 10, c.Adjust);
    EXPECT_FLOAT_EQ(metrics.Ascent, c.Ascent);
    EXPECT_FLOAT_EQ(metrics.Descent, c.Descent);
    EXPECT_FLOAT_EQ(metrics.Height(), c.Ascent + c.Descent);
    EXPECT_FLOAT_EQ(metrics.LineSpacing, c.LineSpacing);
  }
  EXPECT_THROW(ScaledFont(10, FontStyle::Regular, nullptr), ArgumentNullException);
}

TEST(ScaledFontTest, ThickenedLettersStandFartherApart) {
  FontCollection& fonts = FontCollection::GetInstance();
  const auto regular = fonts.GetFontOrFallback(u"Liberation Sans", FontStyle::Regular);
  const auto bold = fonts.GetFontOrFallback(u"Liberation Sans", FontStyle::Bold);
  EXPECT_FLOAT_EQ(ScaledFont(50, FontStyle::Bold, regular).GetExtraAdvance(), 0.2f);
  EXPECT_EQ(ScaledFont(50, FontStyle::Regular, regular).GetExtraAdvance(), 0);
  EXPECT_EQ(ScaledFont(50, FontStyle::Bold, bold).GetExtraAdvance(), 0);
}

}  // namespace
}  // namespace tavix
