#pragma once

#include "base/size.h"
#include "canvas/bitmap.h"
#include "encoders/common/encoded_symbol.h"
#include "encoders/common/generator_context.h"

namespace tavix {

class SymbologyShape;

// A picture of exactly `size`, which is in the unit of the settings, with modules as wide as fit. The settings X,
// border, alignments and the place of the data text play no part.
//
// Throws BarcodeException when not even modules of one pixel fit; the message names the size that is needed.
canvas::Bitmap RenderToSize(const GeneratorContext& settings, const EncodedSymbol& symbol, const SymbologyShape& shape,
                            Size size);

}  // namespace tavix
