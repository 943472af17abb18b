/*
 * Checks scaling mostly by its looks: a picture is scaled, drawn with the inverse zoom and
 * compared byte for byte with a drawing of the original. Other tests compare pointers, to show
 * that shared parts are still shared in the copy and that a picture with small enough numbers
 * comes back as itself. MakePicture supplies the varied content, and the tests reach into its
 * children by index, so their order matters.
 */
#include "metafile/scene/element_scaler.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>

#include "base/exception.h"
#include "fonts/font_collection.h"
#include "metafile/scene/element_magnitude_stats.h"
#include "metafile/scene/render_test_helpers.h"
#include "metafile/scene/text_element.h"

namespace tavix {
namespace {

constexpr int kSide = 120;

std::shared_ptr<PathElement> Tile(int index, std::shared_ptr<const DrawingBrush> brush) {
  // Tiles are 28 wide and 30 apart: index 3 covers 90 to 118, which still fits into kSide.
  const RectangleF area{30.0f * static_cast<float>(index), 0, 28, 28};
  return std::make_shared<PathElement>(DrawingPath::FromRectangle(area), std::move(brush));
}

// Something of every kind that can be drawn, each where it shows.
std::shared_ptr<GroupElement> MakePicture() {
  auto picture = std::make_shared<GroupElement>();
  auto image = std::make_shared<canvas::Bitmap>(3, 2);
  image->SetColor(0, 0, 0xFFFF0000);
  image->SetColor(2, 1, 0xFF0000FF);

  auto texture = std::make_shared<TextureBrush>(image);
  // Turns, stretches and shifts at once, so that a wrong linear part and a wrong offset would both
  // show.
  texture->Transform = DrawingMatrix(2, 1, -1, 2, 5, 0);
  auto linear =
      std::make_shared<LinearGradientBrush>(RectangleF{60, 0, 20, 20}, DrawingColor::Black, DrawingColor::White);
  // Gives the gradient an offset besides its rectangle, as the two are scaled separately.
  linear->Transform.Translate(4, 0);
  auto radial = std::make_shared<PathGradientBrush>();
  radial->Boundary.AddArc({{90, 0, 28, 28}});
  radial->Center = {100, 10};
  radial->SurroundColors = {DrawingColor::Black};
  picture->Children = {Tile(0, std::make_shared<HatchBrush>(5, DrawingColor::Black, DrawingColor::White)),
                       Tile(1, texture), Tile(2, linear), Tile(3, radial)};

  // Uses the brush of tile 1 again; SharedPartsStayShared relies on that.
  auto pen = std::make_shared<DrawingPen>(texture, 2.0f);
  pen->SetDashStyle(DashStyle::DashDot);
  // At a factor of 0.25 this line is only 0.25 wide, where a least size of arrows would show if
  // the pen were merely scaled.
  auto arrow = std::make_shared<DrawingPen>(DrawingColor::Black, 1.0f);
  arrow->EndCap = LineCap::ArrowAnchor;
  auto lines = std::make_shared<GroupElement>();
  lines->Transform = DrawingMatrix(1, 0, 0.25f, 1, 10, 30);
  lines->Clip = std::make_shared<DrawingPath>(DrawingPath::FromRectangle({0, 0, 90, 18}));
  lines->Children = {std::make_shared<PathElement>(DrawingPath::FromLine({0, 3}, {100, 3}), nullptr, pen),
                     std::make_shared<PathElement>(DrawingPath::FromLine({0, 8}, {100, 20}), nullptr, pen),
                     std::make_shared<PathElement>(DrawingPath::FromLine({80, 15}, {10, 15}), nullptr, arrow),
                     std::make_shared<ImageElement>(image, RectangleF{40, 4, 12, 8})};
  auto again = std::make_shared<GroupElement>();
  again->Transform.Translate(0, 20);
  // The same group a second time, 20 lower, not a copy of it.
  again->Children = {lines};
  // The tiles are children 0 to 3, so these become 4 and 5.
  picture->Children.insert(picture->Children.end(), {lines, again});

  const auto face = FontCollection::GetInstance().GetFontOrFallback(u"Liberation Sans", 0);
  auto text = std::make_shared<TextElement>(std::make_shared<ScaledFont>(24.0f, FontStyle::Strikeout, face),
                                            DrawingColor{0xFF808080}, PointF{5, 80}, u"Text");
  text->OutlineColor = DrawingColor::Black;
  text->UnderlineMode = 2;
  text->Transform.Translate(0, 20);
  picture->Children.push_back(text);
  return picture;
}

bool AreEqual(const canvas::Bitmap& a, const canvas::Bitmap& b) {
  // The sizes are compared first, so that memcmp does not read past the end of the smaller bitmap.
  return a.ByteCount() == b.ByteCount() && std::memcmp(a.Pixels(), b.Pixels(), a.ByteCount()) == 0;
}

TEST(ElementScaler, ScaledPicturesShowTheSame) {
  const std::shared_ptr<const GroupElement> picture = MakePicture();
  const canvas::Bitmap expected = Render(*picture, kSide, kSide);
  // Both are powers of two, as are their inverses, so multiplying coordinates by them does not
  // round, which suits a comparison of bytes.
  for (const float factor : {0.25f, 8.0f}) {
    const auto scaled = ScalePicture(picture, factor);
    EXPECT_TRUE(AreEqual(Render(*scaled, kSide, kSide, 1 / factor), expected)) << factor;
  }
  // The letters keep their size of 24 while all around them is quartered, so a zoom of 4 shows
  // them as large as 96.
  EXPECT_FALSE(AreEqual(Render(*ScalePicture(picture, 0.25f, false), kSide, kSide, 4), expected));  // larger letters
  for (const float factor : {0.0f, -1.0f, NAN}) EXPECT_THROW(ScalePicture(picture, factor), ArgumentException);
}

TEST(ElementScaler, SharedPartsStayShared) {
  const auto scaled = ScalePicture(MakePicture(), 0.5f);
  const auto& lines = dynamic_cast<const GroupElement&>(*scaled->Children[4]);
  const auto& again = dynamic_cast<const GroupElement&>(*scaled->Children[5]);
  // Compares addresses, since equal contents would not prove that the group was copied only once.
  EXPECT_EQ(again.Children[0].get(), &lines);
  const auto& first = dynamic_cast<const PathElement&>(*lines.Children[0]);
  EXPECT_EQ(first.Pen, dynamic_cast<const PathElement&>(*lines.Children[1]).Pen);
  // The width of 2 times 0.5; a pen scaled once for each of its two lines would give 0.5.
  EXPECT_EQ(first.Pen->Width, 1);
  EXPECT_EQ(first.Pen->Brush, dynamic_cast<const PathElement&>(*scaled->Children[1]).Brush);
}

TEST(ElementScaler, PicturesOfLargeNumbersAreNormalized) {
  auto content = std::make_shared<GroupElement>();
  const auto brush = std::make_shared<SolidBrush>(DrawingColor::Black);
  // The transform of the picture brings this to 10 to 60 across and 10 to 110 down, inside the
  // bitmap: -20000 * 0.005 + 110 = 10.
  content->Children = {std::make_shared<PathElement>(DrawingPath::FromRectangle({0, -20000, 10000, 20000}), brush)};
  content->Clip = std::make_shared<DrawingPath>(DrawingPath::FromRectangle({0, -30000, 30000, 30000}));
  auto picture = std::make_shared<GroupElement>();
  picture->Transform = DrawingMatrix(0.005f, 0, 0, 0.005f, 10, 110);
  picture->Children = {content};

  const auto stats = ElementMagnitudeStats::Of(*picture);
  EXPECT_EQ(stats.LargestCoordinate, 20000);
  EXPECT_EQ(stats.LargestClipCoordinate, 30000);
  EXPECT_EQ(stats.PathCount, 1);
  EXPECT_EQ(stats.ElementCount, 5);  // two groups, a shape, its figure and the lines of that

  // The clip reaches 30000, but only the other coordinates are held against the limit, and 20000
  // is below 20001.
  EXPECT_EQ(NormalizePicture(picture, 20001), picture);
  const auto normalized = NormalizePicture(picture, 10000);
  // The factor is 9999 / 20000, which a float cannot hold exactly, hence the tolerance.
  EXPECT_NEAR(ElementMagnitudeStats::Of(*normalized).LargestCoordinate, 9999, 0.01);
  EXPECT_TRUE(AreEqual(Render(*normalized, kSide, kSide), Render(*picture, kSide, kSide)));

  const auto face = FontCollection::GetInstance().GetFontOrFallback(u"Liberation Sans", 0);
  // The picture holds this same group, so new children here change what it shows. Now the font
  // decides: 1296 / 2592 = 0.5, and 2592 * 0.5 is exactly 1296.
  content->Children = {std::make_shared<TextElement>(std::make_shared<ScaledFont>(2592.0f, 0, face),
                                                     DrawingColor::Black, PointF(), u"A")};
  EXPECT_EQ(ElementMagnitudeStats::Of(*NormalizePicture(picture, 10000)).LargestFontSize, 1296);
}

}  // namespace
}  // namespace tavix
