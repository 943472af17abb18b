#pragma once

#include <cstdint>

namespace tavix {

// The symbologies that the reading half tells apart, one bit each; a value with several bits is a set of them, a mask.
// The bits differ from those of SymbologyType.
enum class BarCodeReadType : int64_t {
  None = 0,
  Codabar = int64_t{1} << 0,
  Code11 = int64_t{1} << 1,
  Code39Standard = int64_t{1} << 2,
  Code39Extended = int64_t{1} << 3,
  Code93Standard = int64_t{1} << 4,
  Code93Extended = int64_t{1} << 5,
  Code128 = int64_t{1} << 6,
  GS1Code128 = int64_t{1} << 7,
  EAN8 = int64_t{1} << 8,
  EAN13 = int64_t{1} << 9,
  EAN14 = int64_t{1} << 10,
  SCC14 = int64_t{1} << 11,
  SSCC18 = int64_t{1} << 12,
  UPCA = int64_t{1} << 13,
  UPCE = int64_t{1} << 14,
  ISBN = int64_t{1} << 15,
  Standard2of5 = int64_t{1} << 16,
  Interleaved2of5 = int64_t{1} << 17,
  Matrix2of5 = int64_t{1} << 18,
  ItalianPost25 = int64_t{1} << 19,
  IATA2of5 = int64_t{1} << 20,
  ITF14 = int64_t{1} << 21,
  ITF6 = int64_t{1} << 22,
  MSI = int64_t{1} << 23,
  VIN = int64_t{1} << 24,
  DeutschePostIdentcode = int64_t{1} << 25,
  DeutschePostLeitcode = int64_t{1} << 26,
  OPC = int64_t{1} << 27,
  PZN = int64_t{1} << 28,
  Pharmacode = int64_t{1} << 29,
  DataMatrix = int64_t{1} << 30,
  GS1DataMatrix = int64_t{1} << 31,
  QR = int64_t{1} << 32,
  Aztec = int64_t{1} << 33,
  Pdf417 = int64_t{1} << 34,
  MacroPdf417 = int64_t{1} << 35,
  MicroPdf417 = int64_t{1} << 36,
  AustraliaPost = int64_t{1} << 37,
  Postnet = int64_t{1} << 38,
  Planet = int64_t{1} << 39,
  OneCode = int64_t{1} << 40,
  RM4SCC = int64_t{1} << 41,
  DatabarOmniDirectional = int64_t{1} << 42,
  DatabarTruncated = int64_t{1} << 43,
  DatabarLimited = int64_t{1} << 44,
  DatabarExpanded = int64_t{1} << 45,
  PatchCode = int64_t{1} << 46,
  ISSN = int64_t{1} << 47,
  ISMN = int64_t{1} << 48,
  Supplement = int64_t{1} << 49,
  AustralianPosteParcel = int64_t{1} << 50,
  SwissPostParcel = int64_t{1} << 51,
  Code16K = int64_t{1} << 52,
  // Every type above: what a scan looks for when none is asked for.
  AllSupportedTypes = (int64_t{1} << 53) - 1,
  // Looked for only when asked for.
  MicroQR = int64_t{1} << 53,
};

constexpr BarCodeReadType operator|(BarCodeReadType a, BarCodeReadType b) {
  return static_cast<BarCodeReadType>(static_cast<int64_t>(a) | static_cast<int64_t>(b));
}

constexpr BarCodeReadType operator&(BarCodeReadType a, BarCodeReadType b) {
  return static_cast<BarCodeReadType>(static_cast<int64_t>(a) & static_cast<int64_t>(b));
}

// True when the two masks have a type in common.
constexpr bool HasAny(BarCodeReadType mask, BarCodeReadType types) { return (mask & types) != BarCodeReadType::None; }

}  // namespace tavix
