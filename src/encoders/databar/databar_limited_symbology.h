#pragma once

#include <string>

#include "encoders/databar/databar_item_symbology.h"

namespace tavix {

// GS1 Databar Limited: the smallest symbol, for article numbers that begin with 0 or 1.
class DatabarLimitedSymbology : public DatabarItemSymbology {
 public:
  using DatabarItemSymbology::DatabarItemSymbology;

  std::string Encode(const std::u16string& text) override;
};

}  // namespace tavix
