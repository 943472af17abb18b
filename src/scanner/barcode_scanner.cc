#include "scanner/barcode_scanner.h"

#include <filesystem>
#include <string>

#include "base/exception.h"
#include "base/stream_helpers.h"
#include "scanner/scan_engine.h"

namespace tavix {
namespace {

BarCodeReadType ToReadType(BarCodeType type) {
  using enum BarCodeReadType;
  switch (type) {
    case BarCodeType::Codabar:
      return Codabar;
    case BarCodeType::Code11:
      return Code11;
    case BarCodeType::Code25:
      return Standard2of5;
    case BarCodeType::Interleaved25:
      return Interleaved2of5;
    case BarCodeType::Code39:
      return Code39Standard;
    case BarCodeType::Code39Extended:
      return Code39Extended;
    case BarCodeType::Code93:
      return Code93Standard;
    case BarCodeType::Code93Extended:
      return Code93Extended;
    case BarCodeType::Code128:
      return Code128;
    case BarCodeType::EAN8:
      return EAN8;
    case BarCodeType::EAN13:
      return EAN13;
    case BarCodeType::EAN14:
      return EAN14;
    case BarCodeType::SCC14:
      return SCC14;
    case BarCodeType::SSCC18:
      return SSCC18;
    case BarCodeType::ITF14:
      return ITF14;
    case BarCodeType::ITF6:
      return ITF6;
    case BarCodeType::UPCA:
      return UPCA;
    case BarCodeType::UPCE:
      return UPCE;
    case BarCodeType::PostNet:
      return Postnet;
    case BarCodeType::Planet:
      return Planet;
    case BarCodeType::MSI:
      return MSI;
    case BarCodeType::DataMatrix:
      return DataMatrix;
    case BarCodeType::QRCode:
      return QR;
    case BarCodeType::Pdf417:
      return Pdf417;
    case BarCodeType::Pdf417Macro:
      return MacroPdf417;
    case BarCodeType::RSS14:
      return DatabarOmniDirectional;
    case BarCodeType::RSS14Truncated:
      return DatabarTruncated;
    case BarCodeType::RSSLimited:
      return DatabarLimited;
    case BarCodeType::RSSExpanded:
      return DatabarExpanded;
    case BarCodeType::USPS:
      return OneCode;
    case BarCodeType::SwissPostParcel:
      return SwissPostParcel;
    case BarCodeType::PZN:
      return PZN;
    case BarCodeType::OPC:
      return OPC;
    case BarCodeType::DeutschePostIdentcode:
      return DeutschePostIdentcode;
    case BarCodeType::DeutschePostLeitcode:
      return DeutschePostLeitcode;
    case BarCodeType::RoyalMail4State:
      return RM4SCC;
    case BarCodeType::Aztec:
      return Aztec;
    case BarCodeType::MicroQR:
      return MicroQR;
    // GS1-128 and Singapore Post symbols are found only by a scan for all types.
    case BarCodeType::EAN128:
    case BarCodeType::SingaporePost4State:
      break;
  }
  throw Exception("Barcode type " + std::to_string(static_cast<int64_t>(type)) + " can't be scanned for.");
}

BarCodeReadType ToReadTypes(std::optional<BarCodeType> type) {
  return type ? ToReadType(*type) : BarCodeReadType::AllSupportedTypes;
}

std::vector<ScanResult> Read(const std::string& path, std::optional<BarCodeType> type) {
  BarCodeReadType types = ToReadTypes(type);
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) {
    if (error == std::errc::permission_denied) {
      throw ArgumentException("The file \"" + path + "\" can't be scanned: permission denied.");
    }
    throw ArgumentException("There is no file \"" + path + "\" to scan.");
  }
  FileStream file(path, FileMode::Read);
  return ScanPicture(StreamBytes(file).Get(), types);
}

std::vector<ScanResult> Read(Stream* stream, std::optional<BarCodeType> type) {
  BarCodeReadType types = ToReadTypes(type);
  if (!stream) throw ArgumentNullException("There is no stream to scan.");
  StreamBytes bytes(*stream);
  size_t start = type ? std::min<size_t>(stream->Position(), bytes.Get().size()) : 0;
  return ScanPicture(bytes.Get().subspan(start), types);
}

std::u16string TextOf(const ScanResult& result, bool include_check_sum) {
  std::u16string text = DecodeText(result);
  if (include_check_sum && result.CheckSum) text += *result.CheckSum;
  return text;
}

std::vector<std::u16string> TextsOf(const std::vector<ScanResult>& results, bool include_check_sum) {
  std::vector<std::u16string> texts;
  for (const ScanResult& result : results) texts.push_back(TextOf(result, include_check_sum));
  return texts;
}

std::u16string FirstTextOf(const std::vector<ScanResult>& results, bool include_check_sum) {
  return results.empty() ? std::u16string() : TextOf(results.front(), include_check_sum);
}

}  // namespace

std::vector<std::u16string> BarcodeScanner::Scan(const std::string& path, std::optional<BarCodeType> type,
                                                 bool include_check_sum) {
  return TextsOf(Read(path, type), include_check_sum);
}

std::vector<std::u16string> BarcodeScanner::Scan(Stream* stream, std::optional<BarCodeType> type,
                                                 bool include_check_sum) {
  return TextsOf(Read(stream, type), include_check_sum);
}

std::u16string BarcodeScanner::ScanOne(const std::string& path, std::optional<BarCodeType> type,
                                       bool include_check_sum) {
  return FirstTextOf(Read(path, type), include_check_sum);
}

std::u16string BarcodeScanner::ScanOne(Stream* stream, std::optional<BarCodeType> type, bool include_check_sum) {
  return FirstTextOf(Read(stream, type), include_check_sum);
}

std::vector<BarcodeInfo> BarcodeScanner::ScanInfo(const std::string& path, std::optional<BarCodeType> type) {
  std::vector<ScanResult> results = Read(path, type);
  return std::vector<BarcodeInfo>(results.begin(), results.end());
}

}  // namespace tavix
