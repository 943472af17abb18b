#pragma once

#include "encoders/pdf417/pdf417_symbology.h"

namespace tavix {

// Macro PDF417: a text over several symbols, each of which tells its place. MacroFileIndex names the series,
// MacroSegmentIndex is the place, 0 to 99,998. Without valid numbers the symbol is an ordinary one.
class MacroPdf417Symbology : public Pdf417Symbology {
 public:
  using Pdf417Symbology::Pdf417Symbology;

 protected:
  std::vector<int> GetMacroControlBlock() const override;
};

}  // namespace tavix
