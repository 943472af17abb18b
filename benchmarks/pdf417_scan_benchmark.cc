// What finding and reading PDF417 and MicroPDF417 symbols costs on photos of 12 megapixels.

#include <benchmark/benchmark.h>

#include <vector>

#include "benchmarks/photo_scan.h"
#include "readers/pdf417/pdf417_test_helpers.h"

namespace tavix {
namespace {

// Labels with modules of 6 pixels, seen by a hand-held camera.
constexpr View kView = {.ModuleSize = 6, .Angle = 20, .Slant = 0.1, .Blur = 0.2, .Noise = 5};

// Letters, and nothing that counts them in front.
std::vector<int> MakeCodewords(int count) {
  std::vector<int> codewords;
  for (int i = 0; i < count; ++i) codewords.push_back(30 * (i % 26) + i * 7 % 26);
  return codewords;
}

Photograph TakePdf417Label() {
  constexpr int kColumns = 5, kRows = 20, kLevel = 3, kCheckCount = 2 << kLevel;
  std::vector<int> data = MakeCodewords(kColumns * kRows - kCheckCount);
  data[0] = static_cast<int>(data.size());
  return TakePhotograph(DrawPdf417(AddCheckCodewords(data, kCheckCount), kColumns, kLevel), kView);
}

Photograph TakeMicroPdf417Label() {
  const MicroPdf417Size& size = kMicroPdf417Sizes[9];
  const std::vector<int> data = MakeCodewords(size.Columns * size.Rows - size.CheckCount);
  return TakePhotograph(DrawMicroPdf417(AddCheckCodewords(data, size.CheckCount), size), kView);
}

}  // namespace
}  // namespace tavix

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  tavix::RegisterPhotoScans("Pdf417", tavix::BarCodeReadType::Pdf417, tavix::TakePdf417Label);
  tavix::RegisterPhotoScans("MicroPdf417", tavix::BarCodeReadType::MicroPdf417, tavix::TakeMicroPdf417Label);
  benchmark::RunSpecifiedBenchmarks();
}
