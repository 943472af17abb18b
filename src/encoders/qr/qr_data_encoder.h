#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "encoders/common/setting_types.h"

namespace tavix {

// What a QR Code symbol is made of before its modules are placed.
struct QrSymbolData {
  int Version;
  std::vector<uint8_t> Codewords;  // data and check codewords in the order in which they stand in the symbol
};

// Writes `text`, whose characters are bytes, as one segment into the smallest symbol that holds it. When the requested
// mode lacks a character of the text, or is Auto, the shortest mode that has all is taken.
//
// Throws InvalidCodeException when the text is too long for any symbol with this error correction.
QrSymbolData EncodeQrData(std::u16string_view text, QRCodeDataMode requested_mode, QRCodeECL error_correction);

// Whether it is not.
bool FitsQrCode(std::u16string_view text, QRCodeDataMode requested_mode, QRCodeECL error_correction);

}  // namespace tavix
