#include "scanner/reader_registry.h"

#include "readers/linear/codabar_reader.h"
#include "readers/linear/code11_reader.h"
#include "readers/linear/code128_reader.h"
#include "readers/linear/code16k_reader.h"
#include "readers/linear/code39_reader.h"
#include "readers/linear/code93_reader.h"
#include "readers/linear/ean_reader.h"
#include "readers/linear/gs1_code128_reader.h"
#include "readers/linear/msi_reader.h"
#include "readers/linear/parcel_reader.h"
#include "readers/linear/patch_code_reader.h"
#include "readers/linear/pharmacode_reader.h"
#include "readers/linear/pzn_reader.h"
#include "readers/linear/supplement_reader.h"
#include "readers/linear/two_of_five_reader.h"
#include "readers/linear/upc_e_reader.h"
#include "readers/linear/vin_reader.h"

namespace tavix {

std::span<const LinearReaderRow> LinearReaders() {
  using enum BarCodeReadType;
  // Each line goes through the readers in this order.
  static constexpr LinearReaderRow rows[] = {
      {ISBN, ReadIsbn},
      {Codabar, ReadCodabar},
      {Code11, ReadCode11},
      {Code128, ReadCode128},
      {GS1Code128, ReadGs1Code128},
      {Code39Extended, ReadCode39Extended},
      {Code39Standard, ReadCode39},
      {Code93Extended, ReadCode93Extended},
      {Code93Standard, ReadCode93},
      {ISSN, ReadIssn},
      {ISMN, ReadIsmn},
      {EAN13, ReadEan13},
      {EAN14, ReadGs1Code128},
      {SCC14, ReadGs1Code128},
      {SSCC18, ReadGs1Code128},
      {EAN8, ReadEan8},
      {Interleaved2of5, ReadInterleaved2of5},
      {ITF14, ReadItf14},
      {MSI, ReadMsi},
      {PatchCode, ReadPatchCode},
      {Standard2of5, ReadStandard2of5},
      {UPCA, ReadUpcA},
      {UPCE, ReadUpcE},
      {Supplement, ReadSupplement},
      {Matrix2of5, ReadMatrix2of5},
      {DeutschePostIdentcode, ReadDeutschePostIdentcode},
      {PZN, ReadPzn},
      {ItalianPost25, ReadItalianPost25},
      {IATA2of5, ReadIata2of5},
      {VIN, ReadVin},
      {DeutschePostLeitcode, ReadDeutschePostLeitcode},
      {OPC, ReadOpc},
      {ITF6, ReadItf6},
      {Pharmacode, ReadPharmacode},
      // DatabarOmniDirectional
      // DatabarTruncated
      // DatabarLimited
      // DatabarExpanded
      {SwissPostParcel, ReadSwissPostParcel},
      {AustralianPosteParcel, ReadAustralianPosteParcel},
      {Code16K, ReadCode16KRow},
  };
  return rows;
}

BarCodeReadType LinearReaderTypes() {
  BarCodeReadType types = BarCodeReadType::None;
  for (const LinearReaderRow& row : LinearReaders()) types = types | row.Type;
  return types;
}

ReaderSet CreateReaders(BarCodeReadType types) {
  ReaderSet readers;
  for (const LinearReaderRow& row : LinearReaders()) {
    if (HasAny(types, row.Type)) readers.Add(row.Read, row.Type);
  }
  return readers;
}

}  // namespace tavix
