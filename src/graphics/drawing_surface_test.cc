/*
 * Checks where pixels land when images are turned, cut or scaled, and how resolution and clip
 * regions act on drawing. The image tests draw from a picture whose pixels all differ, so a pixel
 * that is off by one place shows. The later tests go through DrawingGraphics and clear the image
 * between steps, since each step reads what the one before it left.
 */
#include "graphics/drawing_surface.h"

#include <gtest/gtest.h>

#include <vector>

#include "base/exception.h"
#include "graphics/drawing_graphics.h"
#include "graphics/drawing_image.h"

namespace tavix {
namespace {

// Every pixel has a color of its own.
std::shared_ptr<DrawingBitmap> Numbered(int width, int height) {
  auto image = DrawingBitmap::CreateBlank(width, height);
  for (int y = 0; y < height; ++y) {
    // The row starts at bit 12 and the column sits below it, so (5, 2) becomes 0xFF002005. Colors
    // stay distinct while both sides are at most 4096.
    for (int x = 0; x < width; ++x) image->GetBitmap().SetColor(x, y, 0xFF000000 | y << 12 | x);
  }
  return image;
}

TEST(DrawingSurfaceTest, QuarterTurnsMovePixelsExactly) {
  const auto image = Numbered(200, 80);
  struct Case {
    Size Turned;
    std::vector<Point> Corners;  // of the image: upper left, upper right, lower left
    // Leads back from a pixel of the result to the pixel of the image that belongs there.
    Point (*Source)(Point);
  };
  for (const Case& c : {
           Case{{200, 80}, {{0, 0}, {200, 0}, {0, 80}}, [](Point p) { return p; }},
           Case{{80, 200},
                {{80, 0}, {80, 200}, {0, 0}},
                [](Point p) {
                  // The image's upper left corner goes to the upper right, and its rows run
                  // downwards. Pixel (79, 0) of the result is therefore (0, 0) of the image.
                  return Point{p.Y, 79 - p.X};
                }},
           Case{{200, 80},
                {{200, 80}, {0, 80}, {200, 0}},
                [](Point p) {
                  return Point{199 - p.X, 79 - p.Y};
                }},
           Case{{80, 200},
                {{0, 200}, {0, 0}, {80, 200}},
                [](Point p) {
                  return Point{199 - p.Y, p.X};
                }},
           // Four points: their bounding box, here at half the size.
           Case{{100, 40},
                {{100, 40}, {0, 0}, {100, 0}, {0, 40}},
                [](Point p) {
                  // The centre of pixel p falls on 2p + 1, the border between the source pixels 2p
                  // and 2p + 1; the lower one is expected. The shuffled corners must not mirror
                  // anything.
                  return Point{2 * p.X, 2 * p.Y};
                }},
       }) {
    auto turned = DrawingBitmap::CreateBlank(c.Turned.Width, c.Turned.Height);
    DrawingSurface(*turned).DrawImage(*image, c.Corners);
    int different = 0;
    for (int y = 0; y < c.Turned.Height; ++y) {
      for (int x = 0; x < c.Turned.Width; ++x) {
        const Point source = c.Source({x, y});
        // Counted instead of expected one by one, so that a wrong turn fails once and not up to
        // 16000 times.
        different += turned->GetPixel(x, y) != image->GetPixel(source.X, source.Y);
      }
    }
    EXPECT_EQ(different, 0) << c.Corners[0].X << ", " << c.Corners[0].Y;
  }
  auto target = DrawingBitmap::CreateBlank(10, 10);
  EXPECT_THROW(DrawingSurface(*target).DrawImage(*image, std::vector<Point>(2)), ArgumentException);
}

TEST(DrawingSurfaceTest, DrawsPartsOfImages) {
  const auto image = Numbered(10, 10);
  auto target = DrawingBitmap::CreateBlank(10, 10);
  DrawingSurface surface(*target);
  surface.DrawImageRectRect(*image, {0, 0, 6, 4}, {-2, 8, 6, 4});  // half of it lies outside
  for (int y = 0; y < 10; ++y) {
    for (int x = 0; x < 10; ++x) {
      // The source spans columns -2 to 3 and rows 8 to 11. Only columns 0 to 3 and rows 8 and 9
      // exist, and they keep their place within the destination.
      const bool is_drawn = x >= 2 && x < 6 && y < 2;
      EXPECT_EQ(target->GetPixel(x, y), is_drawn ? image->GetPixel(x - 2, y + 8) : 0) << x << ", " << y;
    }
  }
}

TEST(DrawingSurfaceTest, ScalesOnceWithTheResolution) {
  auto image = DrawingBitmap::CreateBlank(20, 20, 192, 288);
  DrawingGraphics graphics(*image);
  const SolidBrush black(DrawingColor::Black);
  auto has_corner = [&](int right, int bottom) {
    const bool is_there = image->GetPixel(right, bottom) != 0 && image->GetPixel(right + 1, bottom) == 0 &&
                          image->GetPixel(right, bottom + 1) == 0;
    graphics.Clear(DrawingColor::Transparent);
    return is_there;
  };
  // The scales 2 and 3 turn the square of 3 into 6 by 9 pixels, with (5, 8) as its last. The
  // second round would give 12 by 27 if the scale were applied again.
  for (int i = 0; i < 2; ++i) {
    graphics.FillRectangle(black, {0, 0, 3, 3});
    EXPECT_TRUE(has_corner(5, 8));
  }
  // This replaces the scale, which does not return while the resolution stays the same: the square
  // covers pixels 1 to 3.
  graphics.SetTranslation(1, 1);  // in pixels
  graphics.FillRectangle(black, {0, 0, 3, 3});
  EXPECT_TRUE(has_corner(3, 3));
}

TEST(DrawingSurfaceTest, RegionsStaySimpleWhileTheyAreOneShape) {
  DrawingPath left;
  left.AddRectangle({0, 0, 10, 10});
  DrawingPath right;
  right.AddRectangle({20, 0, 10, 10});
  DrawingRegion region;
  // A new region is everything and holds the left square, so the result is simply that square with
  // its outline.
  region.Combine(DrawingRegion(left), CombineMode::Intersect);
  EXPECT_EQ(region.GetOutline().GetBounds(), (RectangleF{0, 0, 10, 10}));
  // Neither square holds the other, so they are really combined and the outline is gone.
  region.Combine(DrawingRegion(right), CombineMode::Union);
  EXPECT_THROW(region.GetOutline(), Exception);

  // A complex clip counts in pixels, whatever the translation; a simple one moves.
  auto image = DrawingBitmap::CreateBlank(40, 10);
  DrawingGraphics graphics(*image);
  graphics.SetTranslation(5, 0);
  auto drawn_columns = [&] {
    graphics.Clear(DrawingColor::Black);
    std::string columns;
    // One sample for every five columns, from 2 to 37, makes eight characters.
    for (int x = 2; x < 40; x += 5) columns += image->GetPixel(x, 5) != 0 ? '#' : '.';
    // The clip has to go first, or the clearing would leave pixels outside of it as they are.
    graphics.SetClipRegion(DrawingRegion());
    graphics.Clear(DrawingColor::Transparent);
    return columns;
  };
  graphics.SetClipRegion(region);
  EXPECT_EQ(drawn_columns(), "##..##..");
  graphics.SetClip(left);
  // Moved by 5 the square covers columns 5 to 14, which hold the samples 7 and 12.
  EXPECT_EQ(drawn_columns(), ".##.....");
}

}  // namespace
}  // namespace tavix
