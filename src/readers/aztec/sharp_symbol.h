#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/aztec/aztec_symbol.h"
#include "readers/aztec/bulls_eye.h"
#include "readers/common/search_patience.h"

namespace tavix {

// Reads the symbol around a bull's-eye, on flat paper, on a bottle or on crumpled paper. Its modules may be blurred,
// but each shows its own gray. `patience` counts modules.
std::optional<AztecSymbol> ReadSharpSymbol(const GrayImage& image, const BullsEye& bulls_eye, SearchPatience& patience);

}  // namespace tavix
