#pragma once

#include <array>
#include <string>
#include <vector>

#include "imaging/vector2.h"
#include "readers/common/scan_context.h"

namespace tavix {

struct DataMatrixSymbol {
  std::u16string Text;  // FNC1 as kFnc1
  // Of the symbol, not of the image: top left, top right, bottom right, bottom left.
  std::array<Vector2, 4> Corners;
};

// Finds and reads the Data Matrix symbols of a picture, of all sizes, dark ones and light ones.
std::vector<DataMatrixSymbol> ReadDataMatrixSymbols(const ScanContext& context);

}  // namespace tavix
