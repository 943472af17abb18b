#include "symbology/bar_code_type.h"

#include <array>

namespace tavix {
namespace {

struct Row {
  BarCodeType Type;
  SymbologyType Symbology;
  const char* Name;
};

constexpr std::array<Row, 40> kRows = {{
    {BarCodeType::Codabar, SymbologyType::Codabar, "Codabar"},
    {BarCodeType::Code11, SymbologyType::Code11, "Code11"},
    {BarCodeType::Code25, SymbologyType::Standard2of5, "Code25"},
    {BarCodeType::Interleaved25, SymbologyType::Interleaved2of5, "Interleaved25"},
    {BarCodeType::Code39, SymbologyType::Code39Standard, "Code39"},
    {BarCodeType::Code39Extended, SymbologyType::Code39Extended, "Code39Extended"},
    {BarCodeType::Code93, SymbologyType::Code93Standard, "Code93"},
    {BarCodeType::Code93Extended, SymbologyType::Code93Extended, "Code93Extended"},
    {BarCodeType::Code128, SymbologyType::Code128, "Code128"},
    {BarCodeType::EAN8, SymbologyType::EAN8, "EAN8"},
    {BarCodeType::EAN13, SymbologyType::EAN13, "EAN13"},
    {BarCodeType::EAN128, SymbologyType::EAN128, "EAN128"},
    {BarCodeType::EAN14, SymbologyType::EAN14, "EAN14"},
    {BarCodeType::SCC14, SymbologyType::SCC14, "SCC14"},
    {BarCodeType::SSCC18, SymbologyType::SSCC18, "SSCC18"},
    {BarCodeType::ITF14, SymbologyType::ITF14, "ITF14"},
    {BarCodeType::ITF6, SymbologyType::ITF6, "ITF6"},
    {BarCodeType::UPCA, SymbologyType::UPCA, "UPCA"},
    {BarCodeType::UPCE, SymbologyType::UPCE, "UPCE"},
    {BarCodeType::PostNet, SymbologyType::Postnet, "PostNet"},
    {BarCodeType::Planet, SymbologyType::Planet, "Planet"},
    {BarCodeType::MSI, SymbologyType::MSI, "MSI"},
    {BarCodeType::DataMatrix, SymbologyType::DataMatrix, "DataMatrix"},
    {BarCodeType::QRCode, SymbologyType::QR, "QRCode"},
    {BarCodeType::Pdf417, SymbologyType::Pdf417, "Pdf417"},
    {BarCodeType::Pdf417Macro, SymbologyType::MacroPdf417, "Pdf417Macro"},
    {BarCodeType::RSS14, SymbologyType::DatabarOmniDirectional, "RSS14"},
    {BarCodeType::RSS14Truncated, SymbologyType::DatabarTruncated, "RSS14Truncated"},
    {BarCodeType::RSSLimited, SymbologyType::DatabarLimited, "RSSLimited"},
    {BarCodeType::RSSExpanded, SymbologyType::DatabarExpanded, "RSSExpanded"},
    {BarCodeType::USPS, SymbologyType::OneCode, "USPS"},
    {BarCodeType::SwissPostParcel, SymbologyType::SwissPostParcel, "SwissPostParcel"},
    {BarCodeType::PZN, SymbologyType::PZN, "PZN"},
    {BarCodeType::OPC, SymbologyType::OPC, "OPC"},
    {BarCodeType::DeutschePostIdentcode, SymbologyType::DeutschePostIdentcode, "DeutschePostIdentcode"},
    {BarCodeType::DeutschePostLeitcode, SymbologyType::DeutschePostLeitcode, "DeutschePostLeitcode"},
    {BarCodeType::RoyalMail4State, SymbologyType::RM4SCC, "RoyalMail4State"},
    {BarCodeType::SingaporePost4State, SymbologyType::SingaporePost, "SingaporePost4State"},
    {BarCodeType::Aztec, SymbologyType::Aztec, "Aztec"},
    {BarCodeType::MicroQR, SymbologyType::MicroQR, "MicroQR"},
}};

// What no caller can ask for by number.
struct InternalName {
  SymbologyType Symbology;
  const char* Name;
};
constexpr InternalName kInternalNames[] = {
    {SymbologyType::GS1Code128, "GS1Code128"},
    {SymbologyType::ISBN, "ISBN"},
    {SymbologyType::ISSN, "ISSN"},
    {SymbologyType::ISMN, "ISMN"},
    {SymbologyType::Matrix2of5, "Matrix2of5"},
    {SymbologyType::ItalianPost25, "ItalianPost25"},
    {SymbologyType::IATA2of5, "IATA2of5"},
    {SymbologyType::VIN, "VIN"},
    {SymbologyType::Code16K, "Code16K"},
    {SymbologyType::Pharmacode, "Pharmacode"},
    {SymbologyType::AustraliaPost, "AustraliaPost"},
    {SymbologyType::GS1DataMatrix, "GS1DataMatrix"},
    {SymbologyType::AustralianPosteParcel, "AustralianPosteParcel"},
};

}  // namespace

SymbologyType ToSymbologyType(BarCodeType type) {
  for (const Row& row : kRows) {
    if (row.Type == type) return row.Symbology;
  }
  return SymbologyType::Codabar;
}

const char* SymbologyName(SymbologyType type) {
  for (const Row& row : kRows) {
    if (row.Symbology == type) return row.Name;
  }
  for (const InternalName& row : kInternalNames) {
    if (row.Symbology == type) return row.Name;
  }
  return "Barcode";
}

}  // namespace tavix
