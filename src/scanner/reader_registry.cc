#include "scanner/reader_registry.h"

namespace tavix {

std::vector<LinearReaderRow>& LinearReaders() {
  using enum BarCodeReadType;
  // Each line goes through the readers in this order.
  static std::vector<LinearReaderRow> rows = {
      // ISBN
      // Codabar
      // Code11
      // Code128
      // GS1Code128
      // Code39Extended
      // Code39Standard
      // Code93Extended
      // Code93Standard
      // ISSN
      // ISMN
      // EAN13
      // EAN14
      // SCC14
      // SSCC18
      // EAN8
      // Interleaved2of5
      // ITF14
      // MSI
      // PatchCode
      // Standard2of5
      // UPCA
      // UPCE
      // Supplement
      // Matrix2of5
      // DeutschePostIdentcode
      // PZN
      // ItalianPost25
      // IATA2of5
      // VIN
      // DeutschePostLeitcode
      // OPC
      // ITF6
      // Pharmacode
      // DatabarOmniDirectional
      // DatabarTruncated
      // DatabarLimited
      // DatabarExpanded
      // SwissPostParcel
      // AustralianPosteParcel
      // Code16K
  };
  return rows;
}

ReaderSet CreateReaders(BarCodeReadType types) {
  ReaderSet readers;
  for (const LinearReaderRow& row : LinearReaders()) {
    if (HasAny(types, row.Type)) readers.Add(row.Read);
  }
  return readers;
}

}  // namespace tavix
