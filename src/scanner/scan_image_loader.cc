#include "scanner/scan_image_loader.h"

#include <algorithm>
#include <optional>
#include <string>

#include "base/exception.h"
#include "graphics/formats/image_decoder.h"
#include "imaging/gray_conversion.h"

namespace tavix {
namespace {

class GrayReceiver : public RowReceiver {
 public:
  bool TakesGrayRows() const override { return true; }
  bool TakesEnlargedMetafiles() const override { return true; }

  void Begin(int width, int height, RowFormat format) override {
    // Readers keep whole rows and columns in wider numbers, which a picture of one row must not multiply.
    constexpr int kMaxSide = 1'000'000;
    if (std::max(width, height) > kMaxSide) {
      throw ArgumentException("A picture of " + std::to_string(width) + " x " + std::to_string(height) +
                              " pixels is too long to be scanned.");
    }
    conversion_.emplace(width, height);
    format_ = format;
  }

  void Row(int y, const uint8_t* pixels) override {
    if (format_ == RowFormat::Gray) {
      conversion_->SetGrayRow(y, pixels);
    } else {
      conversion_->SetColorRow(y, pixels);
    }
  }

  GrayImage Finish() { return conversion_->Finish(); }

 private:
  std::optional<GrayConversion> conversion_;
  RowFormat format_ = RowFormat::Bgra;
};

}  // namespace

ScanImage LoadScanImage(std::span<const uint8_t> file) {
  GrayReceiver receiver;
  ImageMetadata metadata = ImageDecoder::Decode(file, receiver);
  return {receiver.Finish(), metadata.HorizontalResolution, metadata.VerticalResolution, metadata.Enlargement};
}

}  // namespace tavix
