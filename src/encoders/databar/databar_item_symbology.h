#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// What the small GS1 Databar symbols share: they hold the number of an article and nothing else. The check digit has no
// bars; every reader computes it.
class DatabarItemSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

 protected:
  // The thirteen digits before the check digit, filled up with 0 on the right. The identifier (01) may stand in front.
  std::u16string ValidateData(const std::u16string& text) const override;

  // Shows the digits behind their identifier and, unless the settings leave it out, with their check digit.
  void ShowNumber(const std::u16string& digits);
};

}  // namespace tavix
