#include <cstdint>
#include <numeric>

#include "base/exception.h"
#include "graphics/formats/image_decoder.h"

namespace {

// Reads every byte that it is given, as a scan does.
class Reader : public tavix::RowReceiver {
 public:
  explicit Reader(bool takes_gray_rows) : takes_gray_rows_(takes_gray_rows) {}
  bool TakesGrayRows() const override { return takes_gray_rows_; }
  void Begin(int width, int height, tavix::RowFormat format) override {
    row_bytes_ = format == tavix::RowFormat::Gray ? width : 4 * width;
    height_ = height;
  }
  void Row(int y, const uint8_t* pixels) override {
    if (y < 0 || y >= height_) __builtin_trap();
    sum_ = std::accumulate(pixels, pixels + row_bytes_, sum_);
  }

 private:
  bool takes_gray_rows_;
  int row_bytes_ = 0;
  int height_ = 0;
  volatile uint32_t sum_ = 0;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  constexpr int64_t kMaxPixels = 1'000'000;
  for (bool takes_gray_rows : {false, true}) {
    Reader reader(takes_gray_rows);
    try {
      tavix::ImageDecoder::Decode({data, size}, reader, kMaxPixels);
    } catch (const tavix::ArgumentException&) {
      // The one failure that callers are told to expect.
    }
  }
  return 0;
}
