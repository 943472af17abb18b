#include "graphics/drawing_image.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "base/memory_stream.h"
#include "graphics/formats/metafile_loader.h"

namespace tavix {
namespace {

TEST(DrawingImage, LoadsWhatItSaved) {
  auto image = DrawingBitmap::CreateBlank(5, 3);
  image->GetBitmap().SetColor(4, 2, 0xFF123456);
  image->SetResolution(300, 0);
  EXPECT_EQ(image->GetHorizontalResolution(), 96);

  for (ImageFormat format : {ImageFormat::Png, ImageFormat::Bmp, ImageFormat::Tiff, ImageFormat::Jpeg}) {
    // The position stands at the end: images are read from the start all the same.
    MemoryStream stream;
    image->Save(stream, format);
    auto loaded = DrawingImage::FromStream(stream);
    EXPECT_EQ(loaded->GetSize(), (Size{5, 3}));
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
}

}  // namespace
}  // namespace tavix
