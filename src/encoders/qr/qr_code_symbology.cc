#include "encoders/qr/qr_code_symbology.h"

#include "encoders/qr/qr_data_encoder.h"
#include "encoders/qr/qr_symbol_builder.h"

namespace tavix {
namespace {

// In symbols up to this version a logo can hide more than level L makes up for.
constexpr int kLastVersionTooSmallForLogo = 6;

}  // namespace

std::string QrCodeSymbology::Encode(const std::u16string& text) {
  QRCodeECL level = Context().QRCodeECL;
  if (level < QRCodeECL::L || level > QRCodeECL::H) {
    throw InvalidData("QRCodeECL must be 0 to 3: " + std::to_string(static_cast<int>(level)));
  }
  const std::u16string bytes = ToByteText(text);
  QrSymbolData data = EncodeQrData(bytes, Context().QRCodeDataMode, level);
  if (Context().Logo && level == QRCodeECL::L && data.Version <= kLastVersionTooSmallForLogo) {
    level = QRCodeECL::M;
    data = EncodeQrData(bytes, Context().QRCodeDataMode, level);
  }
  return BuildQrSymbol(data, level);
}

}  // namespace tavix
