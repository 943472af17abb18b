#pragma once

#include "symbology/bar_code_read_type.h"

namespace tavix {

// Which readers a mask asks for.
namespace ReadTypeMask {

// Types read from single scan lines. ITF-6, OPC, PZN, patch codes and Code 16K are not among them: a scan for one of
// these alone takes the way of a scan for everything.
constexpr bool HasLinearTypes(BarCodeReadType mask) {
  using enum BarCodeReadType;
  return HasAny(mask, Codabar | Code11 | Code39Standard | Code39Extended | Code93Standard | Code93Extended | Code128 |
                          GS1Code128 | EAN8 | EAN13 | EAN14 | SCC14 | SSCC18 | UPCA | UPCE | ISBN | ISSN | ISMN |
                          Supplement | Standard2of5 | Interleaved2of5 | Matrix2of5 | ItalianPost25 | IATA2of5 | ITF14 |
                          MSI | VIN | DeutschePostIdentcode | DeutschePostLeitcode | Pharmacode |
                          DatabarOmniDirectional | DatabarTruncated | DatabarLimited | DatabarExpanded |
                          AustralianPosteParcel | SwissPostParcel);
}

constexpr bool HasPostalTypes(BarCodeReadType mask) {
  using enum BarCodeReadType;
  return HasAny(mask, AustraliaPost | Postnet | Planet | OneCode | RM4SCC);
}

// Micro QR is not among them.
constexpr bool HasTwoDimensionalTypes(BarCodeReadType mask) {
  using enum BarCodeReadType;
  return HasAny(mask, DataMatrix | GS1DataMatrix | QR | Aztec | Pdf417 | MacroPdf417 | MicroPdf417);
}

constexpr bool HasDataMatrix(BarCodeReadType mask) { return HasAny(mask, BarCodeReadType::DataMatrix); }
constexpr bool HasGS1DataMatrix(BarCodeReadType mask) { return HasAny(mask, BarCodeReadType::GS1DataMatrix); }
constexpr bool HasPdf417Types(BarCodeReadType mask) {
  return HasAny(mask, BarCodeReadType::Pdf417 | BarCodeReadType::MacroPdf417);
}

}  // namespace ReadTypeMask
}  // namespace tavix
