#pragma once

#include "symbology/symbology_type.h"

namespace tavix {
namespace SymbologyGroups {

constexpr bool IsPdf417Family(SymbologyType type) {
  return type == SymbologyType::Pdf417 || type == SymbologyType::MacroPdf417;
}

// The matrix and stacked symbologies that take their text from the setting for two-dimensional data.
constexpr bool IsTwoDimensional(SymbologyType type) {
  return type == SymbologyType::DataMatrix || type == SymbologyType::GS1DataMatrix || type == SymbologyType::QR ||
         type == SymbologyType::Aztec || IsPdf417Family(type);
}

}  // namespace SymbologyGroups
}  // namespace tavix
