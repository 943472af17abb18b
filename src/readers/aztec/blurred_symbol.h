#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/aztec/aztec_symbol.h"
#include "readers/common/search_patience.h"
#include "readers/matrix/finder_pattern.h"

namespace tavix {

// Reads a symbol whose blur is wider than a module, dark on light paper. The bull's-eye is known exactly; `patience`
// counts modules.
std::optional<AztecSymbol> ReadBlurredSymbol(const GrayImage& image, const FinderPattern& bulls_eye,
                                             SearchPatience& patience);

}  // namespace tavix
