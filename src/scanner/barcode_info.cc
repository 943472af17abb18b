#include "scanner/barcode_info.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

#include "base/exception.h"
#include "base/utf.h"

namespace tavix {
namespace {

using ReadType = tavix::BarCodeReadType;

// By bit number.
constexpr std::array kTypeNames = {
    "Codabar",
    "Code11",
    "Code39Standard",
    "Code39Extended",
    "Code93Standard",
    "Code93Extended",
    "Code128",
    "GS1Code128",
    "EAN8",
    "EAN13",
    "EAN14",
    "SCC14",
    "SSCC18",
    "UPCA",
    "UPCE",
    "ISBN",
    "Standard2of5",
    "Interleaved2of5",
    "Matrix2of5",
    "ItalianPost25",
    "IATA2of5",
    "ITF14",
    "ITF6",
    "MSI",
    "VIN",
    "DeutschePostIdentcode",
    "DeutschePostLeitcode",
    "OPC",
    "PZN",
    "Pharmacode",
    "DataMatrix",
    "GS1DataMatrix",
    "QR",
    "Aztec",
    "Pdf417",
    "MacroPdf417",
    "MicroPdf417",
    "AustraliaPost",
    "Postnet",
    "Planet",
    "OneCode",
    "RM4SCC",
    "DatabarOmniDirectional",
    "DatabarTruncated",
    "DatabarLimited",
    "DatabarExpanded",
    "PatchCode",
    "ISSN",
    "ISMN",
    "Supplement",
    "AustralianPosteParcel",
    "SwissPostParcel",
    "Code16K",
    "MicroQR",
};
static_assert(ReadType{int64_t{1} << (kTypeNames.size() - 1)} == ReadType::MicroQR);

// Callers may have stored any number; one that is no type shows as a number.
std::string TypeName(ReadType type) {
  if (type == ReadType::AllSupportedTypes) return "AllSupportedTypes";
  auto bits = static_cast<uint64_t>(type);
  size_t index = std::countr_zero(bits);
  return std::has_single_bit(bits) && index < kTypeNames.size() ? kTypeNames[index]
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
