#pragma once

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// Pharmacode, for the packing of medicines: a number from 3 to 131070 as narrow and wide bars.
class PharmacodeSymbology : public SymbologyRenderer {
 public:
  using SymbologyRenderer::SymbologyRenderer;

  // Throws BarcodeException for any other text.
  std::string Encode(const std::u16string& text) override;

 protected:
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;
};

}  // namespace tavix
