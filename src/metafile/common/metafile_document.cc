#include "metafile/common/metafile_document.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/exception.h"
#include "base/saturate.h"
#include "graphics/formats/byte_view.h"
#include "graphics/formats/image_format_sniffer.h"

namespace tavix {
namespace {

constexpr double kMillimetersPerInch = 25.4;
// What a WMF without a size is made for.
constexpr Size kDefaultSize{1280, 1024};

constexpr uint64_t kPlaceableHeaderSize = 22;
constexpr uint64_t kWmfHeaderSize = 18;

int32_t RoundHalfToEven(double value) { return Saturate(std::nearbyint(value)); }

int32_t Clamp(int64_t value) {
  return static_cast<int32_t>(
      std::clamp<int64_t>(value, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

// Drivers leave these fields 0 or fill in nonsense: then the device counts as a screen.
ReferenceDevice Complete(ReferenceDevice device) {
  auto complete = [](int32_t pixels, int32_t& millimeters, int32_t& micrometers) {
    if (millimeters <= 0) millimeters = std::max(1, SaturateRound(pixels * kMillimetersPerInch / kScreenDpi));
    if (micrometers <= 0) micrometers = Clamp(int64_t{millimeters} * 1000);
  };
  complete(device.Pixels.Width, device.Millimeters.Width, device.Micrometers.Width);
  complete(device.Pixels.Height, device.Millimeters.Height, device.Micrometers.Height);
  return device;
}

// One side of the frame, which is in hundredths of a millimetre: where it begins in pixels, and how many it takes.
struct PixelSpan {
  PixelSpan(int32_t first_edge, int32_t second_edge, double pixels_per_millimeter) {
    int64_t a = RoundHalfToEven(first_edge / 100.0 * pixels_per_millimeter);
    int64_t b = RoundHalfToEven(second_edge / 100.0 * pixels_per_millimeter);
    Start = Clamp(std::min(a, b));
    Count = Clamp(std::max(a, b) - std::min(a, b) + 1);  // both edges belong to the picture
  }
  int32_t Start;
  int32_t Count;
};

}  // namespace

MetafileKind MetafileDocument::GetKind(std::span<const uint8_t> file) {
  constexpr uint32_t kComment = 70;
  constexpr uint32_t kEmfPlusSignature = 0x2B464D45;  // "EMF+"
  constexpr uint16_t kEmfPlusHeader = 0x4001;
  ByteView view(file);
  switch (ImageFormatSniffer::DetectFormatOfBytes(file)) {
    case ImageFormat::Wmf:
      return view.Little16(2) == 9 ? MetafileKind::Wmf : MetafileKind::PlaceableWmf;
    case ImageFormat::Emf:
      break;
    default:
      return MetafileKind::None;
  }
  // An EMF+ file says so in the first record behind the header.
  uint64_t record = view.Little32(4);
  bool is_plus = view.Little32(record) == kComment && view.Little32(record + 12) == kEmfPlusSignature &&
                 view.Little16(record + 16) == kEmfPlusHeader;
  if (!is_plus) return MetafileKind::Emf;
  return view.Little16(record + 18) & 1 ? MetafileKind::EmfPlusDual : MetafileKind::EmfPlusOnly;
}

MetafileDocument::MetafileDocument(std::span<const uint8_t> file) : file_(file), kind_(GetKind(file)) {
  switch (kind_) {
    case MetafileKind::None:
      throw ArgumentException("The data is no EMF or WMF picture.");
    case MetafileKind::PlaceableWmf:
      ReadPlaceableHeader();
      [[fallthrough]];
    case MetafileKind::Wmf:
      ReadWmfHeader();
      break;
    default:
      ReadEmfHeader();
  }
}

void MetafileDocument::ReadEmfHeader() {
  constexpr uint32_t kSizeWithMicrometers = 108;
  ByteView header(file_);
  auto number = [&](size_t at) { return static_cast<int32_t>(header.Little32(at)); };
  records_start_ = header.Little32(4);
  device_.Pixels = {number(72), number(76)};
  device_.Millimeters = {number(80), number(84)};
  if (records_start_ >= kSizeWithMicrometers) device_.Micrometers = {number(100), number(104)};
  device_ = Complete(device_);

  double pixels_x = static_cast<double>(device_.Pixels.Width) / device_.Millimeters.Width;
  double pixels_y = static_cast<double>(device_.Pixels.Height) / device_.Millimeters.Height;
  horizontal_resolution_ = static_cast<float>(pixels_x * kMillimetersPerInch);
  vertical_resolution_ = static_cast<float>(pixels_y * kMillimetersPerInch);
  PixelSpan columns(number(24), number(32), pixels_x);
  PixelSpan rows(number(28), number(36), pixels_y);
  StoreBounds({columns.Start, rows.Start, columns.Count, rows.Count});
}

void MetafileDocument::ReadPlaceableHeader() {
  ByteView header(file_);
  uint16_t checksum = 0;
  for (size_t at = 0; at < 20; at += 2) checksum ^= header.Little16(at);
  if (checksum != header.Little16(20)) {
    throw ArgumentException("The WMF image cannot be read: the checksum of its header is wrong.");
  }
  auto edge = [&](size_t at) { return static_cast<int16_t>(header.Little16(at)); };
  int16_t left = edge(6), top = edge(8), right = edge(10), bottom = edge(12);
  if (left < right && top < bottom) {
    bounds_ = Rectangle::FromEdges(left, top, right, bottom);
  } else {
    bounds_ = {0, 0, kDefaultSize.Width, kDefaultSize.Height};
  }
  // Units per inch.
  if (uint16_t resolution = header.Little16(14)) horizontal_resolution_ = vertical_resolution_ = resolution;
  records_start_ = kPlaceableHeaderSize;
}

void MetafileDocument::ReadWmfHeader() {
  object_count_ = ByteView(file_).Little16(records_start_ + 10);
  records_start_ += kWmfHeaderSize;
  if (kind_ == MetafileKind::Wmf) bounds_ = {0, 0, kDefaultSize.Width, kDefaultSize.Height};
}

void MetafileDocument::StoreBounds(const Rectangle& bounds) {
  bounds_ = {bounds.X, bounds.Y, std::max(bounds.Width, 1), std::max(bounds.Height, 1)};
}

void MetafileDocument::SetBounds(const RectangleF& measured) {
  if (std::isinf(measured.Width) || std::isinf(measured.Height)) {
    constexpr int32_t kMin = std::numeric_limits<int32_t>::min(), kMax = std::numeric_limits<int32_t>::max();
    bounds_ = {kMin, kMin, kMax, kMax};
  } else if (measured != RectangleF()) {
    StoreBounds({RoundHalfToEven(measured.X), RoundHalfToEven(measured.Y), RoundHalfToEven(measured.Width),
                 RoundHalfToEven(measured.Height)});
  }
}

std::unique_ptr<MetafileMapping> MetafileDocument::CreateMapping() const {
  if (IsEmf()) return std::make_unique<EmfMapping>(device_);
  bool is_placeable = kind_ == MetafileKind::PlaceableWmf;
  RectangleF area = GetArea();
  return std::make_unique<WmfMapping>(
      is_placeable ? area.Location() : PointF(), area.Size(), is_placeable ? horizontal_resolution_ / kScreenDpi : 1,
      SizeF{static_cast<float>(kDefaultSize.Width), static_cast<float>(kDefaultSize.Height)});
}

}  // namespace tavix
