#pragma once

#include <memory>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// The list of all symbologies that can be drawn.
class SymbologyFactory {
 public:
  // A new encoder for context.SymbologyFlag, with these settings. Throws BarcodeException when the list has none.
  static std::unique_ptr<SymbologyRenderer> Create(GeneratorContext context);
};

}  // namespace tavix
