// What finding and reading Data Matrix symbols costs on photos of 12 megapixels.

#include <benchmark/benchmark.h>

#include "benchmarks/photo_scan.h"
#include "encoders/datamatrix/data_matrix_encoder.h"

namespace tavix {
namespace {

// A label of 32 modules a side, 10 pixels each, seen by a hand-held camera.
Photograph TakeLabel() {
  GeneratorContext context;
  context.SymbologyFlag = SymbologyType::DataMatrix;
  context.Data = u"Serial 000123456789, lot 2024-08-15, plant 7, line 3";
  context.RowCount = context.ColumnCount = 32;
  DrawnSymbol symbol{32, 32, {}};
  for (char module : DataMatrixEncoder(context).Encode(context.Data)) {
    if (module != '\n') symbol.Modules.push_back(module == '1');
  }
  return TakePhotograph(symbol, {.ModuleSize = 10, .Angle = 20, .Slant = 0.1, .Blur = 0.2, .Noise = 5});
}

}  // namespace
}  // namespace tavix

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  tavix::RegisterPhotoScans("DataMatrix", tavix::BarCodeReadType::DataMatrix, tavix::TakeLabel);
  benchmark::RunSpecifiedBenchmarks();
}
