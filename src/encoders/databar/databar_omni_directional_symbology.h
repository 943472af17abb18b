#pragma once

#include <string>

#include "encoders/databar/databar_item_symbology.h"

namespace tavix {

// GS1 Databar Omnidirectional: two halves that a scanner can read one by one, so that a single slanted line need not
// cross the whole symbol.
class DatabarOmniDirectionalSymbology : public DatabarItemSymbology {
 public:
  using DatabarItemSymbology::DatabarItemSymbology;

  std::string Encode(const std::u16string& text) override;
};

// The same bars, at most thirteen modules high, for small things that are scanned by hand.
class DatabarTruncatedSymbology : public DatabarOmniDirectionalSymbology {
 public:
  using DatabarOmniDirectionalSymbology::DatabarOmniDirectionalSymbology;

 protected:
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;
};

}  // namespace tavix
