#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <utility>

#include "base/exception.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"

namespace {

// Stripes, squares or noise: bytes alone would hardly ever look like a barcode. The first three bytes say how they
// become a picture, the others are its pixels or the widths of its bars.
tavix::GrayImage Draw(std::span<const uint8_t> bytes) {
  const int width = 8 + bytes[0];
  const int rows_alike = 1 + bytes[1] % 64;
  const bool has_runs = bytes[1] >= 64;
  const int height = 8 + bytes[2] % 64;
  tavix::GrayImage image(width, height, 255);
  size_t next = 3;
  auto take = [&]() -> uint8_t { return next < bytes.size() ? bytes[next++] : 0; };
  for (int y = 0; y < height && next < bytes.size(); y += rows_alike) {
    uint8_t* row = image.Row(y);
    for (int x = 0; x < width;) {
      const uint8_t byte = take();
      const int run = has_runs ? 1 + byte % 16 : 1;
      std::fill_n(row + x, std::min(run, width - x), has_runs ? (byte & 16 ? 255 : 0) : byte);
      x += run;
    }
    for (int copy = y + 1; copy < std::min(y + rows_alike, height); ++copy) std::copy_n(row, width, image.Row(copy));
  }
  return image;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 5) return 0;
  // Mostly one type at a time: a scan for all of them takes as long as thirty pictures.
  constexpr int kTypes = 54;
  const int choice = data[0] % (kTypes + 1);
  const auto type = choice == kTypes ? tavix::BarCodeReadType::AllSupportedTypes
                                     : static_cast<tavix::BarCodeReadType>(int64_t{1} << choice);
  // Few pictures take longer, but those would take most of the time.
  tavix::ScanSettings settings;
  settings.TimeLimit = 10;
  try {
    tavix::ScanContext context({Draw({data + 1, size - 1})}, type, settings);
    tavix::RunReaders(context);
  } catch (const tavix::Exception&) {
    // What callers get as a failure.
  }
  return 0;
}
