#include "scanner/barcode_info.h"

#include <algorithm>
#include <cstdint>

#include "base/exception.h"
#include "base/utf.h"
#include "symbology/symbologies.h"

namespace tavix {
namespace {

// Callers may have stored any number; one that is no type shows as a number.
std::string TypeName(BarCodeReadType type) {
  if (type == BarCodeReadType::AllSupportedTypes) return "AllSupportedTypes";
  const Symbology& symbology = FindSymbology(type);
  return symbology.Read == type && type != BarCodeReadType::None ? symbology.Name
                                                                 : std::to_string(static_cast<int64_t>(type));
}

void RequireFourCorners(const std::vector<Point>& corners) {
  if (corners.size() < 4) {
    throw IndexOutOfRangeException("The barcode has " + std::to_string(corners.size()) + " corner points, not 4.");
  }
}

}  // namespace

std::vector<Point> BarcodeInfo::Vertexes() const {
  if (corners_.empty()) return {};
  RequireFourCorners(corners_);
  std::vector<Point> vertexes(corners_.size());
  std::copy_n(corners_.begin(), 4, vertexes.begin());
  return vertexes;
}

std::u16string BarcodeInfo::ToString() const {
  RequireFourCorners(corners_);
  std::string rest = ", BarCodeReadType: " + TypeName(BarCodeReadType) + ", Vertexes:";
  for (size_t i = 0; i < 4; ++i) {
    rest += " {X=" + std::to_string(corners_[i].X) + ",Y=" + std::to_string(corners_[i].Y) + "}";
  }
  return u"{DataString: " + DataString + Utf8ToUtf16(rest + "}");
}

}  // namespace tavix
