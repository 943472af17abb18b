#pragma once

#include <cstdint>

#include "imaging/gray_image.h"
#include "imaging/gray_sampler.h"
#include "imaging/rasters.h"

namespace tavix {

// The modules of a symbol, 1 for dark.
using ModuleMatrix = Raster<uint8_t>;

// The gray value of each module. `place_of(x, y)` tells where a place of the symbol lies, in modules from its top left
// corner.
template <typename PlaceOf>
FloatImage SampleModules(const GrayImage& image, int columns, int rows, PlaceOf place_of) {
  FloatImage grays(columns, rows, kUnfilled);
  for (int y = 0; y < rows; ++y) {
    for (int x = 0; x < columns; ++x) grays.Row(y)[x] = SampleGray(image, place_of(x + 0.5, y + 0.5));
  }
  return grays;
}

// Tells dark modules from light ones by the grays around each.
ModuleMatrix SeparateModules(const FloatImage& grays);

// What is taken out of the grays of a symbol before its modules are told apart, one after another until it can be read.
// Blur is one that is narrower than a module; where it is wider, ReadBlurredModules helps.
enum class ModuleFlaw { None, Shadow, Blur };
inline constexpr ModuleFlaw kModuleFlaws[] = {ModuleFlaw::None, ModuleFlaw::Shadow, ModuleFlaw::Blur};
ModuleMatrix SeparateModules(const FloatImage& grays, ModuleFlaw flaw);

}  // namespace tavix
