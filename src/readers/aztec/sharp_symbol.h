#pragma once

#include <optional>

#include "imaging/gray_image.h"
#include "readers/aztec/aztec_symbol.h"
#include "readers/aztec/bulls_eye.h"
#include "readers/common/search_patience.h"

namespace tavix {

// Bent paper, around a bottle or crumpled, takes several times as long.
enum class Paper { Flat, Bent };

// Reads the symbol around a bull's-eye. Its modules may be blurred, but each shows its own gray. `patience` counts
// modules.
std::optional<AztecSymbol> ReadSharpSymbol(const GrayImage& image, const BullsEye& bulls_eye, Paper paper,
                                           SearchPatience& patience);

}  // namespace tavix
