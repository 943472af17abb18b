#include "graphics/formats/image_metadata.h"

#include <gtest/gtest.h>

#include <string>

namespace tavix {
namespace {

using std::string_literals::operator""s;

constexpr char kPngSignature[] = "\x89PNG\r\n\x1A\n";

// 150 by 300 dots per inch in the form in which cameras write it.
const std::string kExif =
    "\xFF\xE1\0\x4A"
    "Exif\0\0"
    "MM\0\x2A\0\0\0\x08"
    "\0\x03"
    "\x01\x1A\0\x05\0\0\0\x01\0\0\0\x32"
    "\x01\x1B\0\x05\0\0\0\x01\0\0\0\x3A"
    "\x01\x28\0\x03\0\0\0\x01\0\x02\0\0"
    "\0\0\0\0"
    "\0\0\0\x96\0\0\0\x01"
    "\0\0\x01\x2C\0\0\0\x01"s;
// The segment ends before the values.
const std::string kExifCutShort = std::string(kExif).replace(3, 1, "\x30");
const std::string kJfif72 = "\xFF\xE0\0\x10JFIF\0\x01\x02\x01\0\x48\0\x48\0\0"s;
const std::string kJfifWithoutUnit = "\xFF\xE0\0\x10JFIF\0\x01\x02\0\0\x01\0\x01\0\0"s;
const std::string kFrame = "\xFF\xC0\0\x0B\x08\0\x01\0\x01\x01\x01\x11\0"s;

TEST(ImageMetadata, FindsTheResolution) {
  struct Case {
    const char* what;
    ImageFormat format;
    std::string file;
    float dpi_x, dpi_y;
  };
  for (const Case& c : {
           Case{"the density of a JPEG file", ImageFormat::Jpeg, "\xFF\xD8" + kJfif72 + kFrame, 72, 72},
           Case{"EXIF beside a density", ImageFormat::Jpeg, "\xFF\xD8" + kJfif72 + kExif + kFrame, 150, 300},
           Case{"EXIF alone", ImageFormat::Jpeg, "\xFF\xD8" + kExif + kFrame, 150, 300},
           Case{"EXIF values outside their segment", ImageFormat::Jpeg, "\xFF\xD8" + kExifCutShort + kFrame, 96, 96},
           Case{"a ratio of sides only", ImageFormat::Jpeg, "\xFF\xD8" + kJfifWithoutUnit + kFrame, 96, 96},
           Case{"a JPEG file without a picture", ImageFormat::Jpeg, "\xFF\xD8" + kJfif72, 96, 96},
           Case{"pixels per metre", ImageFormat::Png, kPngSignature + "\0\0\0\x09pHYs\0\0\x2E\x23\0\0\x0B\x13\x01"s,
                299.9994f, 72.009f},
           Case{"a unit of its own", ImageFormat::Png, kPngSignature + "\0\0\0\x09pHYs\0\0\x2E\x23\0\0\x0B\x13\0"s, 96,
                96},
           Case{"a chunk length that would lead back", ImageFormat::Png, kPngSignature + "\xFF\xFF\xFF\xF4tEXt"s, 96,
                96},
           Case{"a value of 0", ImageFormat::Png, kPngSignature + "\0\0\0\x09pHYs\0\0\x2E\x23\0\0\0\0\x01"s, 96, 96},
       }) {
    ImageMetadata metadata =
        ImageMetadata::Read({reinterpret_cast<const uint8_t*>(c.file.data()), c.file.size()}, c.format);
    EXPECT_FLOAT_EQ(metadata.HorizontalResolution, c.dpi_x) << c.what;
    EXPECT_FLOAT_EQ(metadata.VerticalResolution, c.dpi_y) << c.what;
  }
}

}  // namespace
}  // namespace tavix
