#include "readers/common/scan_image.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/exception.h"
#include "imaging/gray_image_ops.h"

namespace tavix {

ScanImage RotateInFrame(ScanImage image, int degrees) {
  if (degrees == 0) return image;
  if (degrees != 90 && degrees != 180 && degrees != 270) {
    throw ArgumentException("A picture is turned by 0, 90, 180 or 270 degrees, not by " + std::to_string(degrees) +
                            ".");
  }
  GrayImage turned = std::move(image.Gray);
  image.Gray = GrayImage(turned.Width, turned.Height, 255);
  for (int left = 360 - degrees; left > 0; left -= 90) turned = GrayImageOps::Rotate90(turned);
  if (degrees != 180) std::swap(image.HorizontalResolution, image.VerticalResolution);

  GrayImage& frame = image.Gray;
  const int x = (frame.Width - turned.Width) / 2;
  const int y = (frame.Height - turned.Height) / 2;
  const int width = std::min(frame.Width, turned.Width);
  const int height = std::min(frame.Height, turned.Height);
  for (int row = 0; row < height; ++row) {
    std::copy_n(turned.Row(row + std::max(-y, 0)) + std::max(-x, 0), width,
                frame.Row(row + std::max(y, 0)) + std::max(x, 0));
  }
  return image;
}

}  // namespace tavix
