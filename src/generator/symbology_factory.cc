#include "generator/symbology_factory.h"

#include <utility>

#include "base/exception.h"
#include "encoders/datamatrix/data_matrix_encoder.h"
#include "encoders/datamatrix/gs1_data_matrix_symbology.h"
#include "encoders/linear/australian_poste_parcel_symbology.h"
#include "encoders/linear/code128_symbology.h"
#include "encoders/linear/ean13_symbology.h"
#include "encoders/linear/ean14_symbology.h"
#include "encoders/linear/ean8_symbology.h"
#include "encoders/linear/gs1_code128_symbology.h"
#include "encoders/linear/gs1_element_code128_symbology.h"
#include "encoders/linear/sscc18_symbology.h"
#include "encoders/linear/swiss_post_parcel_symbology.h"
#include "encoders/linear/upc_a_symbology.h"
#include "encoders/linear/upc_e_symbology.h"
#include "encoders/qr/qr_code_symbology.h"
#include "symbology/bar_code_type.h"

namespace tavix {
namespace {

template <class Symbology>
std::unique_ptr<SymbologyRenderer> Make(GeneratorContext context) {
  return std::make_unique<Symbology>(std::move(context));
}

struct Encoder {
  SymbologyType Type;
  std::unique_ptr<SymbologyRenderer> (*Create)(GeneratorContext context);
};

// In the order of SymbologyType.
constexpr Encoder kEncoders[] = {
    {SymbologyType::Code128, Make<Code128Symbology>},
    {SymbologyType::GS1Code128, Make<Gs1ElementCode128Symbology>},
    {SymbologyType::EAN8, Make<Ean8Symbology>},
    {SymbologyType::EAN13, Make<Ean13Symbology>},
    {SymbologyType::EAN14, Make<Ean14Symbology>},
    {SymbologyType::SCC14, Make<Ean14Symbology>},
    {SymbologyType::SSCC18, Make<Sscc18Symbology>},
    {SymbologyType::UPCA, Make<UpcASymbology>},
    {SymbologyType::UPCE, Make<UpcESymbology>},
    {SymbologyType::ISBN, Make<IsbnSymbology>},
    {SymbologyType::ISSN, Make<IssnSymbology>},
    {SymbologyType::ISMN, Make<IsmnSymbology>},
    {SymbologyType::DataMatrix, Make<DataMatrixEncoder>},
    {SymbologyType::QR, Make<QrCodeSymbology>},
    {SymbologyType::GS1DataMatrix, Make<Gs1DataMatrixSymbology>},
    {SymbologyType::AustralianPosteParcel, Make<AustralianPosteParcelSymbology>},
    {SymbologyType::SwissPostParcel, Make<SwissPostParcelSymbology>},
    {SymbologyType::EAN128, Make<Gs1Code128Symbology>},
};

}  // namespace

std::unique_ptr<SymbologyRenderer> SymbologyFactory::Create(GeneratorContext context) {
  for (const Encoder& encoder : kEncoders) {
    if (encoder.Type == context.SymbologyFlag) return encoder.Create(std::move(context));
  }
  throw BarcodeException(std::string(SymbologyName(context.SymbologyFlag)) +
                         ": drawing this symbology is not supported.");
}

}  // namespace tavix
