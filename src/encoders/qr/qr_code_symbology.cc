#include "encoders/qr/qr_code_symbology.h"

#include "encoders/qr/qr_data_encoder.h"
#include "encoders/qr/qr_symbol_builder.h"

namespace tavix {

std::string QrCodeSymbology::Encode(const std::u16string& text) {
  const QRCodeECL level = Context().QRCodeECL;
  if (level < QRCodeECL::L || level > QRCodeECL::H) {
    throw InvalidData("QRCodeECL must be 0 to 3: " + std::to_string(static_cast<int>(level)));
  }
  return BuildQrSymbol(EncodeQrData(ToByteText(text), Context().QRCodeDataMode, level), level);
}

}  // namespace tavix
