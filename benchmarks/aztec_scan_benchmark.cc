// What finding and reading Aztec symbols costs on photos of 12 megapixels.

#include <benchmark/benchmark.h>

#include "benchmarks/photo_scan.h"
#include "encoders/aztec/aztec_encoder.h"

namespace tavix {
namespace {

// A label with modules of 10 pixels, seen by a hand-held camera.
Photograph TakeLabel() {
  const std::string pattern =
      AztecEncoder::Encode(u"Gate 12, seat 8A, 2024-08-15, https://www.example.com/t/4711", 23, 0);
  const int side = static_cast<int>(pattern.find('\n'));
  DrawnSymbol symbol{side, side, {}};
  for (char module : pattern) {
    if (module != '\n') symbol.Modules.push_back(module == '1');
  }
  return TakePhotograph(symbol, {.ModuleSize = 10, .Angle = 20, .Slant = 0.1, .Blur = 0.2, .Noise = 5});
}

}  // namespace
}  // namespace tavix

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  tavix::RegisterPhotoScans("Aztec", tavix::BarCodeReadType::Aztec, tavix::TakeLabel);
  benchmark::RunSpecifiedBenchmarks();
}
