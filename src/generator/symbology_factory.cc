#include "generator/symbology_factory.h"

#include <utility>

#include "base/exception.h"
#include "encoders/aztec/aztec_symbology.h"
#include "encoders/databar/databar_expanded_symbology.h"
#include "encoders/databar/databar_limited_symbology.h"
#include "encoders/databar/databar_omni_directional_symbology.h"
#include "encoders/datamatrix/data_matrix_encoder.h"
#include "encoders/datamatrix/gs1_data_matrix_symbology.h"
#include "encoders/linear/australian_poste_parcel_symbology.h"
#include "encoders/linear/codabar_symbology.h"
#include "encoders/linear/code11_symbology.h"
#include "encoders/linear/code128_symbology.h"
#include "encoders/linear/code16k_symbology.h"
#include "encoders/linear/code39_extended_symbology.h"
#include "encoders/linear/code39_symbology.h"
#include "encoders/linear/code93_extended_symbology.h"
#include "encoders/linear/code93_symbology.h"
#include "encoders/linear/ean13_symbology.h"
#include "encoders/linear/ean14_symbology.h"
#include "encoders/linear/ean8_symbology.h"
#include "encoders/linear/gs1_code128_symbology.h"
#include "encoders/linear/gs1_element_code128_symbology.h"
#include "encoders/linear/iata2of5_symbology.h"
#include "encoders/linear/identcode_symbology.h"
#include "encoders/linear/interleaved25_symbology.h"
#include "encoders/linear/itf14_symbology.h"
#include "encoders/linear/leitcode_symbology.h"
#include "encoders/linear/matrix2of5_symbology.h"
#include "encoders/linear/msi_symbology.h"
#include "encoders/linear/opc_symbology.h"
#include "encoders/linear/pharmacode_symbology.h"
#include "encoders/linear/pzn_symbology.h"
#include "encoders/linear/sscc18_symbology.h"
#include "encoders/linear/standard2of5_symbology.h"
#include "encoders/linear/swiss_post_parcel_symbology.h"
#include "encoders/linear/upc_a_symbology.h"
#include "encoders/linear/upc_e_symbology.h"
#include "encoders/linear/vin_symbology.h"
#include "encoders/pdf417/macro_pdf417_symbology.h"
#include "encoders/pdf417/pdf417_symbology.h"
#include "encoders/postal/australia_post_symbology.h"
#include "encoders/postal/planet_symbology.h"
#include "encoders/postal/postnet_symbology.h"
#include "encoders/postal/royal_mail_symbology.h"
#include "encoders/postal/singapore_post_symbology.h"
#include "encoders/postal/usps_intelligent_mail_symbology.h"
#include "encoders/qr/qr_code_symbology.h"
#include "symbology/symbologies.h"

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
    {SymbologyType::Codabar, Make<CodabarSymbology>},
    {SymbologyType::Code11, Make<Code11Symbology>},
    {SymbologyType::Code39Standard, Make<Code39Symbology>},
    {SymbologyType::Code39Extended, Make<Code39ExtendedSymbology>},
    {SymbologyType::Code93Standard, Make<Code93Symbology>},
    {SymbologyType::Code93Extended, Make<Code93ExtendedSymbology>},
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
    {SymbologyType::Standard2of5, Make<Standard2of5Symbology>},
    {SymbologyType::Interleaved2of5, Make<Interleaved25Symbology>},
    {SymbologyType::Matrix2of5, Make<Matrix2of5Symbology>},
    {SymbologyType::ItalianPost25, Make<ItalianPost25Symbology>},
    {SymbologyType::IATA2of5, Make<Iata2of5Symbology>},
    {SymbologyType::ITF14, Make<Itf14Symbology>},
    {SymbologyType::ITF6, Make<Itf6Symbology>},
    {SymbologyType::MSI, Make<MsiSymbology>},
    {SymbologyType::VIN, Make<VinSymbology>},
    {SymbologyType::DeutschePostIdentcode, Make<IdentcodeSymbology>},
    {SymbologyType::DeutschePostLeitcode, Make<LeitcodeSymbology>},
    {SymbologyType::OPC, Make<OpcSymbology>},
    {SymbologyType::PZN, Make<PznSymbology>},
    {SymbologyType::Code16K, Make<Code16KSymbology>},
    {SymbologyType::Pharmacode, Make<PharmacodeSymbology>},
    {SymbologyType::DataMatrix, Make<DataMatrixEncoder>},
    {SymbologyType::QR, Make<QrCodeSymbology>},
    {SymbologyType::Aztec, Make<AztecSymbology>},
    {SymbologyType::Pdf417, Make<Pdf417Symbology>},
    {SymbologyType::MacroPdf417, Make<MacroPdf417Symbology>},
    {SymbologyType::AustraliaPost, Make<AustraliaPostSymbology>},
    {SymbologyType::Postnet, Make<PostnetSymbology>},
    {SymbologyType::Planet, Make<PlanetSymbology>},
    {SymbologyType::OneCode, Make<UspsIntelligentMailSymbology>},
    {SymbologyType::RM4SCC, Make<RoyalMailSymbology>},
    {SymbologyType::DatabarOmniDirectional, Make<DatabarOmniDirectionalSymbology>},
    {SymbologyType::DatabarTruncated, Make<DatabarTruncatedSymbology>},
    {SymbologyType::DatabarLimited, Make<DatabarLimitedSymbology>},
    {SymbologyType::DatabarExpanded, Make<DatabarExpandedSymbology>},
    {SymbologyType::SingaporePost, Make<SingaporePostSymbology>},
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
