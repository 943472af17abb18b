/*
 * Runs two effects over a small picture and checks the copy, the original and the refusal of a
 * null effect. The picture has a nested group, one bitmap used by two image elements and a second
 * bitmap that Redden rejects, so nesting, sharing and failure are covered in one pass.
 */
#include "metafile/scene/element_effects.h"

#include <gtest/gtest.h>

#include <memory>

#include "base/exception.h"
#include "fonts/font_collection.h"
#include "graphics/formats/embedded_image.h"
#include "metafile/scene/text_element.h"

namespace tavix {
namespace {

struct Redden : ElementEffect {
  void ApplyToPath(PathElement& path) override { path.Brush = std::make_shared<SolidBrush>(kRed); }
  void ApplyToText(TextElement& text) override { text.Color = kRed; }
  void ApplyToImage(canvas::Bitmap& image) override {
    // Thrown before the count goes up, so the 1 by 1 bitmap does not appear in ImageCount.
    if (image.Width() == 1) throw InvalidOperationException("Too small.");
    image.SetColor(0, 0, kRed.Argb);
    ++ImageCount;
  }

  static constexpr DrawingColor kRed{0xFFFF0000};
  int ImageCount = 0;
};

struct Write : ElementEffect {
  // Reads the colour that an earlier effect left, so the words it appends show whether Redden ran
  // first.
  void ApplyToText(TextElement& text) override { text.Text += text.Color == Redden::kRed ? u" is red" : u" is not"; }
};

TEST(ElementEffects, RunOverAllThatIsDrawn) {
  const auto face = FontCollection::GetInstance().GetFontOrFallback(u"Liberation Sans", 0);
  const auto image = std::make_shared<canvas::Bitmap>(2, 2);
  auto inner = std::make_shared<GroupElement>();
  // The path starts without a brush, so a red one in the copy can only come from the effect.
  inner->Children = {std::make_shared<PathElement>(DrawingPath::FromRectangle({0, 0, 1, 1}), nullptr),
                     std::make_shared<TextElement>(std::make_shared<ScaledFont>(20.0f, FontStyle::Underline, face),
                                                   DrawingColor::Black, PointF(), u"It")};
  auto picture = std::make_shared<GroupElement>();
  picture->Children = {inner, std::make_shared<ImageElement>(image, RectangleF{0, 0, 2, 2}),
                       std::make_shared<ImageElement>(image, RectangleF{5, 0, 2, 2}),
                       std::make_shared<ImageElement>(std::make_shared<canvas::Bitmap>(1, 1), RectangleF{0, 0, 2, 2})};

  const auto redden = std::make_shared<Redden>();
  const auto changed = ApplyEffects(picture, {redden, std::make_shared<Write>()});
  const auto& group = dynamic_cast<const GroupElement&>(*changed->Children[0]);
  const auto path = std::dynamic_pointer_cast<const PathElement>(group.Children[0]);
  EXPECT_EQ(dynamic_cast<const SolidBrush&>(*path->Brush).Color, Redden::kRed);
  EXPECT_EQ(dynamic_cast<const TextElement&>(*group.Children[1]).Text, u"It is red");

  auto image_at = [&](int i) { return dynamic_cast<const ImageElement&>(*changed->Children[i]).Image; };
  EXPECT_EQ(image_at(1)->GetColor(0, 0), Redden::kRed.Argb);
  // The two elements are separate copies, yet Once gives them one bitmap; hence the count of 1
  // below although the image is drawn twice.
  EXPECT_EQ(image_at(2), image_at(1));
  EXPECT_EQ(redden->ImageCount, 1);
  EXPECT_EQ(image_at(3), EmbeddedImage::GetPlaceholder());  // one failure costs one image

  EXPECT_EQ(image->GetColor(0, 0), 0u);  // the picture itself is as it was
  EXPECT_THROW(ApplyEffects(picture, {nullptr}), ArgumentNullException);
}

}  // namespace
}  // namespace tavix
