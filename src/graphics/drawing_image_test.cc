/*
 * Checks that pictures survive saving, loading, cloning and drawing into one another. What Save
 * writes goes back through FromStream for several formats, while the metafile gets its pixels from
 * a loader that the test registers itself. That loader is set apart from any picture, so the test
 * takes it away again once its picture is loaded.
 */
#include "graphics/drawing_image.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/exception.h"
#include "base/memory_stream.h"
#include "graphics/formats/metafile_loader.h"

namespace tavix {
namespace {

TEST(DrawingImage, LoadsWhatItSaved) {
  auto image = DrawingBitmap::CreateBlank(5, 3);
  image->GetBitmap().SetColor(4, 2, 0xFF123456);
  // 0 is not positive, so the valid 300 is dropped as well and both values become 96.
  image->SetResolution(300, 0);
  EXPECT_EQ(image->GetHorizontalResolution(), 96);

  for (ImageFormat format : {ImageFormat::Png, ImageFormat::Bmp, ImageFormat::Tiff, ImageFormat::Jpeg}) {
    // The position stands at the end: images are read from the start all the same.
    MemoryStream stream;
    image->Save(stream, format);
    auto loaded = DrawingImage::FromStream(stream);
    EXPECT_EQ(loaded->GetSize(), (Size{5, 3}));
    // JPEG is lossy: the color of a single pixel need not come back exactly, so only the size is
    // compared.
    if (format != ImageFormat::Jpeg) {
      EXPECT_EQ(loaded->GetBitmap().GetColor(4, 2), 0xFF123456);
    }
  }
  MemoryStream stream;
  EXPECT_THROW(image->Save(stream, ImageFormat::Gif), InvalidOperationException);
  EXPECT_THROW(DrawingImage::FromFile("/no/such/file.png"), IOException);
}

TEST(DrawingImage, TakesMetafilesOnceTheirPlayersAreThere) {
  constexpr uint8_t kPlaceableMetafile[] = {0xD7, 0xCD, 0xC6, 0x9A, 0, 0};
  MemoryStream stream{std::span<const uint8_t>(kPlaceableMetafile)};
  EXPECT_THROW(DrawingImage::FromStream(stream), ArgumentException);

  RegisterMetafileLoader([](std::span<const uint8_t> file, ImageFormat format, bool is_enlarged, int64_t) {
    EXPECT_EQ(file[0], 0xD7);
    EXPECT_EQ(format, ImageFormat::Wmf);
    EXPECT_FALSE(is_enlarged);
    return MetafilePicture{canvas::Bitmap(7, 9), ImageMetadata::FromResolution(144, 144)};
  });
  auto image = DrawingImage::FromStream(stream);
  RegisterMetafileLoader(nullptr);
  EXPECT_EQ(image->GetSize(), (Size{7, 9}));
  EXPECT_EQ(image->GetVerticalResolution(), 144);

  // It keeps its file, and so do its copies.
  MemoryStream saved;
  const auto copy = image->Clone();
  EXPECT_EQ(copy->GetVerticalResolution(), 144);
  copy->Save(saved, ImageFormat::Wmf);
  EXPECT_TRUE(std::ranges::equal(saved.Bytes(), kPlaceableMetafile));
  // The copy is a WMF, and EMF is neither its own format nor one that its bitmap can be saved in.
  EXPECT_THROW(copy->Save(saved, ImageFormat::Emf), InvalidOperationException);
  MemoryStream png;
  copy->Save(png, ImageFormat::Png);
  EXPECT_EQ(DrawingImage::FromStream(png)->GetSize(), (Size{7, 9}));
}

TEST(DrawingImage, DrawsAPartOfItselfIntoAnother) {
  auto image = DrawingBitmap::CreateBlank(5, 4);
  // Six numbered pixels in two rows of three: i = 4 lands at (3, 2).
  for (int i = 0; i < 6; ++i) image->GetBitmap().SetColor(2 + i % 3, 1 + i / 3, 0xFF000000 + i);
  struct Case {
    bool FlipX, FlipY;
    int First, Right, Below;  // of the six pixels
  };
  // Mirrored from left to right the rows read 2 1 0 and 5 4 3, hence 2 first, 1 to its right and 5
  // below.
  for (const Case& c : {Case{false, false, 0, 1, 3}, Case{true, false, 2, 1, 5}, Case{false, true, 3, 4, 0},
                        Case{true, true, 5, 4, 2}}) {
    auto target = DrawingBitmap::CreateBlank(12, 9);
    image->DrawInto(*target, {4, 3, 6, 4}, {2, 1, 3, 2}, c.FlipX, c.FlipY);  // twice as large
    auto expect_block = [&](int x, int y, int pixel) {
      for (int i = 0; i < 4; ++i) EXPECT_EQ(target->GetPixel(x + i % 2, y + i / 2), 0xFF000000u + pixel) << x << y;
    };
    expect_block(4, 3, c.First);
    expect_block(6, 3, c.Right);
    expect_block(4, 5, c.Below);
    // The destination covers columns 4 to 9 and rows 3 to 6; the pixels just outside must stay
    // empty.
    for (int x : {3, 10}) EXPECT_EQ(target->GetPixel(x, 4), 0u);
    for (int y : {2, 7}) EXPECT_EQ(target->GetPixel(5, y), 0u);
  }
}

}  // namespace
}  // namespace tavix
