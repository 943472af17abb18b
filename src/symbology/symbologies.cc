#include "symbology/symbologies.h"

#include <cstdint>

#include "base/exception.h"
#include "symbology/check_digits.h"

namespace tavix {
namespace {

using Drawn = SymbologyType;
using Read = BarCodeReadType;
using Caller = BarCodeType;
using enum Family;

std::u16string NoCheckDigit(std::u16string_view) { return {}; }

constexpr Symbology kSymbologies[] = {
    {"Codabar", Drawn::Codabar, Read::Codabar, Caller::Codabar, Linear, NoCheckDigit},
    {"Code11", Drawn::Code11, Read::Code11, Caller::Code11, Linear, Code11CheckDigit},
    {"Code39Standard", Drawn::Code39Standard, Read::Code39Standard, Caller::Code39, Linear, Code39CheckDigit, 0,
     "Code39"},
    {"Code39Extended", Drawn::Code39Extended, Read::Code39Extended, Caller::Code39Extended, Linear, Code39CheckDigit},
    {"Code93Standard", Drawn::Code93Standard, Read::Code93Standard, Caller::Code93, Linear, Code93CheckDigit,
     kNeedsCheck, "Code93"},
    {"Code93Extended", Drawn::Code93Extended, Read::Code93Extended, Caller::Code93Extended, Linear, Code93CheckDigit,
     kNeedsCheck},
    {"Code128", Drawn::Code128, Read::Code128, Caller::Code128, Linear, Code128CheckDigit, kNeedsCheck},
    {"GS1Code128", Drawn::GS1Code128, Read::GS1Code128, Caller{}, Linear, Code128CheckDigit, kNeedsCheck},
    {"EAN8", Drawn::EAN8, Read::EAN8, Caller::EAN8, Linear, Gs1Mod10CheckDigit, kNeedsCheck | kTakesAddOn},
    {"EAN13", Drawn::EAN13, Read::EAN13, Caller::EAN13, Linear, Gs1Mod10CheckDigit, kNeedsCheck | kTakesAddOn},
    {"EAN14", Drawn::EAN14, Read::EAN14, Caller::EAN14, Linear, Code128CheckDigit, kNeedsCheck},
    {"SCC14", Drawn::SCC14, Read::SCC14, Caller::SCC14, Linear, Code128CheckDigit, kNeedsCheck},
    {"SSCC18", Drawn::SSCC18, Read::SSCC18, Caller::SSCC18, Linear, Code128CheckDigit, kNeedsCheck},
    {"UPCA", Drawn::UPCA, Read::UPCA, Caller::UPCA, Linear, Gs1Mod10CheckDigit, kNeedsCheck | kTakesAddOn},
    {"UPCE", Drawn::UPCE, Read::UPCE, Caller::UPCE, Linear, Gs1Mod10CheckDigit, kNeedsCheck | kTakesAddOn},
    {"ISBN", Drawn::ISBN, Read::ISBN, Caller{}, Linear, Gs1Mod10CheckDigit, kNeedsCheck | kTakesAddOn},
    {"Standard2of5", Drawn::Standard2of5, Read::Standard2of5, Caller::Code25, Linear, TwoOfFiveCheckDigit, kTakesAddOn,
     "Code25"},
    {"Interleaved2of5", Drawn::Interleaved2of5, Read::Interleaved2of5, Caller::Interleaved25, Linear,
     TwoOfFiveCheckDigit, kTakesAddOn, "Interleaved25"},
    {"Matrix2of5", Drawn::Matrix2of5, Read::Matrix2of5, Caller{}, Linear, TwoOfFiveCheckDigit},
    {"ItalianPost25", Drawn::ItalianPost25, Read::ItalianPost25, Caller{}, Linear, TwoOfFiveCheckDigit},
    {"IATA2of5", Drawn::IATA2of5, Read::IATA2of5, Caller{}, Linear, TwoOfFiveCheckDigit},
    {"ITF14", Drawn::ITF14, Read::ITF14, Caller::ITF14, Linear, TwoOfFiveCheckDigit},
    {"ITF6", Drawn::ITF6, Read::ITF6, Caller::ITF6, Linear, NoCheckDigit},
    {"MSI", Drawn::MSI, Read::MSI, Caller::MSI, Linear, MsiCheckDigit},
    {"VIN", Drawn::VIN, Read::VIN, Caller{}, Linear, VinCheckDigit},
    {"DeutschePostIdentcode", Drawn::DeutschePostIdentcode, Read::DeutschePostIdentcode, Caller::DeutschePostIdentcode,
     Linear, DeutschePostCheckDigit},
    {"DeutschePostLeitcode", Drawn::DeutschePostLeitcode, Read::DeutschePostLeitcode, Caller::DeutschePostLeitcode,
     Linear, DeutschePostCheckDigit},
    {"OPC", Drawn::OPC, Read::OPC, Caller::OPC, Linear, OpcCheckDigit},
    {"PZN", Drawn::PZN, Read::PZN, Caller::PZN, Linear, PznCheckDigit},
    {"Pharmacode", Drawn::Pharmacode, Read::Pharmacode, Caller{}, Linear, NoCheckDigit},
    {"DataMatrix", Drawn::DataMatrix, Read::DataMatrix, Caller::DataMatrix, Matrix},
    {"GS1DataMatrix", Drawn::GS1DataMatrix, Read::GS1DataMatrix, Caller{}, Matrix},
    {"QR", Drawn::QR, Read::QR, Caller::QRCode, Matrix, nullptr, 0, "QRCode"},
    {"Aztec", Drawn::Aztec, Read::Aztec, Caller::Aztec, Matrix},
    {"Pdf417", Drawn::Pdf417, Read::Pdf417, Caller::Pdf417, Matrix},
    {"MacroPdf417", Drawn::MacroPdf417, Read::MacroPdf417, Caller::Pdf417Macro, Matrix, nullptr, 0, "Pdf417Macro"},
    {"MicroPdf417", Drawn{}, Read::MicroPdf417, Caller{}, Matrix},
    {"AustraliaPost", Drawn::AustraliaPost, Read::AustraliaPost, Caller{}, Postal},
    {"Postnet", Drawn::Postnet, Read::Postnet, Caller::PostNet, Postal, nullptr, 0, "PostNet"},
    {"Planet", Drawn::Planet, Read::Planet, Caller::Planet, Postal},
    {"OneCode", Drawn::OneCode, Read::OneCode, Caller::USPS, Postal, nullptr, 0, "USPS"},
    {"RM4SCC", Drawn::RM4SCC, Read::RM4SCC, Caller::RoyalMail4State, Postal, nullptr, 0, "RoyalMail4State"},
    {"DatabarOmniDirectional", Drawn::DatabarOmniDirectional, Read::DatabarOmniDirectional, Caller::RSS14, Databar,
     Gs1Mod10CheckDigit, 0, "RSS14"},
    {"DatabarTruncated", Drawn::DatabarTruncated, Read::DatabarTruncated, Caller::RSS14Truncated, Databar,
     Gs1Mod10CheckDigit, 0, "RSS14Truncated"},
    {"DatabarLimited", Drawn::DatabarLimited, Read::DatabarLimited, Caller::RSSLimited, Databar, Gs1Mod10CheckDigit, 0,
     "RSSLimited"},
    {"DatabarExpanded", Drawn::DatabarExpanded, Read::DatabarExpanded, Caller::RSSExpanded, Databar, Gs1Mod10CheckDigit,
     0, "RSSExpanded"},
    {"PatchCode", Drawn{}, Read::PatchCode, Caller{}, Linear},
    {"ISSN", Drawn::ISSN, Read::ISSN, Caller{}, Linear, Gs1Mod10CheckDigit},
    {"ISMN", Drawn::ISMN, Read::ISMN, Caller{}, Linear, Gs1Mod10CheckDigit},
    {"Supplement", Drawn{}, Read::Supplement, Caller{}, Linear},
    {"AustralianPosteParcel", Drawn::AustralianPosteParcel, Read::AustralianPosteParcel, Caller{}, Linear, nullptr,
     kNeedsCheck},
    {"SwissPostParcel", Drawn::SwissPostParcel, Read::SwissPostParcel, Caller::SwissPostParcel, Linear,
     SwissPostParcelCheckDigit, kNeedsCheck},
    {"Code16K", Drawn::Code16K, Read::Code16K, Caller{}, Linear, Code16KCheckDigit},
    {"MicroQR", Drawn::MicroQR, Read::MicroQR, Caller::MicroQR, Matrix},
    {"SingaporePost", Drawn::SingaporePost, Read{}, Caller::SingaporePost4State, Postal, nullptr, 0,
     "SingaporePost4State"},
    {"EAN128", Drawn::EAN128, Read{}, Caller::EAN128, Linear},
};

constexpr Symbology kUnknown = {"Barcode"};

// The row whose member has this value.
template <typename Type>
const Symbology& Find(Type Symbology::*member, Type type) {
  if (type == Type{}) return kUnknown;
  for (const Symbology& symbology : kSymbologies) {
    if (symbology.*member == type) return symbology;
  }
  return kUnknown;
}

}  // namespace

std::span<const Symbology> Symbologies() { return kSymbologies; }

const Symbology& FindSymbology(SymbologyType type) { return Find(&Symbology::Drawn, type); }
const Symbology& FindSymbology(BarCodeReadType type) { return Find(&Symbology::Read, type); }
const Symbology& FindSymbology(BarCodeType type) { return Find(&Symbology::Caller, type); }

SymbologyType ToSymbologyType(BarCodeType type) {
  const SymbologyType drawn = FindSymbology(type).Drawn;
  return drawn == SymbologyType{} ? SymbologyType::Codabar : drawn;
}

std::string ReadTypeNames(BarCodeReadType types) {
  std::string names;
  for (const Symbology& symbology : kSymbologies) {
    if (!HasAny(types, symbology.Read)) continue;
    if (!names.empty()) names += ", ";
    names += symbology.CallerName();
  }
  return names.empty() ? std::to_string(static_cast<int64_t>(types)) : names;
}

std::u16string CheckDigitForReadType(BarCodeReadType type, std::u16string_view text) {
  const Symbology& symbology = FindSymbology(type);
  if (!symbology.Check) throw BarcodeException("No check digit is known for " + ReadTypeNames(type) + ".");
  return symbology.Check(text);
}

}  // namespace tavix
