#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// GS1 Databar Expanded: GS1 elements with their identifiers in brackets, (01)95012345678903(3103)001750, in one row of
// bars.
class DatabarExpandedSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
