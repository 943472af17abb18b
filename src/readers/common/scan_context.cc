#include "readers/common/scan_context.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "imaging/geometry.h"

namespace tavix {

ScanContext::ScanContext(ScanImage image, BarCodeReadType types, const ScanSettings& settings)
    : image_(RotateInFrame(std::move(image), settings.Rotation)),
      levels_(image_.Gray),
      types_(types),
      settings_(settings) {
  settings_.Rotation = 0;  // parts of the picture are read with the same settings
  image_.Gray.Freeze();
  if (settings.TimeLimit > 0) {
    deadline_ = std::chrono::steady_clock::now() + std::chrono::milliseconds(settings.TimeLimit);
  }
}

float ScanContext::SamplePixel(float x, float y) const {
  // Farther outside it is as white as right beside the picture.
  x = std::clamp(x, -1.0f, static_cast<float>(GetWidth()));
  y = std::clamp(y, -1.0f, static_cast<float>(GetHeight()));
  int left = Geometry::ToCoordinate(std::floor(x));
  int top = Geometry::ToCoordinate(std::floor(y));
  int right = Geometry::ToCoordinate(std::ceil(x));
  int bottom = Geometry::ToCoordinate(std::ceil(y));
  float part_x = x - static_cast<float>(left);
  float part_y = y - static_cast<float>(top);
  return (1 - part_y) * part_x * GetPixel(right, top) + (1 - part_x) * (1 - part_y) * GetPixel(left, top) +
         (1 - part_x) * part_y * GetPixel(left, bottom) + part_x * part_y * GetPixel(right, bottom);
}

int ScanContext::GetRectThreshold(const Rectangle& rectangle) const {
  const GrayImage& gray = image_.Gray;
  int64_t left = std::clamp(rectangle.X, 0, gray.Width);
  int64_t top = std::clamp(rectangle.Y, 0, gray.Height);
  int64_t width = std::clamp(int64_t{rectangle.X} + rectangle.Width, left, int64_t{gray.Width}) - left;
  int64_t height = std::clamp(int64_t{rectangle.Y} + rectangle.Height, top, int64_t{gray.Height}) - top;
  // Everything outside is white: counted, not visited.
  int64_t all = int64_t{std::max(rectangle.Width, 0)} * std::max(rectangle.Height, 0);
  GrayHistogram inside =
      CountGrays(gray.Row(static_cast<int>(top)) + left, static_cast<int>(width), static_cast<int>(height), gray.Width);
  return GetSplitThreshold(inside, all - width * height);
}

}  // namespace tavix
