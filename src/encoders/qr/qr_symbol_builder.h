#pragma once

#include <string>

#include "encoders/common/setting_types.h"
#include "encoders/qr/qr_data_encoder.h"

namespace tavix {

// The whole symbol as element characters: a line of 1 (dark) and 0 for each row of modules, each ended by a line feed.
// Of the eight data masks the one is taken that leaves the fewest patterns which disturb scanners.
std::string BuildQrSymbol(const QrSymbolData& data, QRCodeECL level);

}  // namespace tavix
