#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/size.h"
#include "generator/barcode_settings.h"

namespace tavix {

// Draws the barcode that a settings object describes. The settings are read anew for each picture and may change in
// between. One thread uses a generator at a time.
//
// A picture fails with BarcodeException or ArgumentException, whose message names the setting or the data at fault.
class BarCodeGenerator {
 public:
  // Throws ArgumentNullException without settings.
  explicit BarCodeGenerator(std::shared_ptr<const BarcodeSettings> settings);

  // A PNG file.
  std::vector<uint8_t> GenerateImageBytes() const;

  // The pixels of a picture of exactly `size`, which is in the unit of the settings, with the symbol fitted into it:
  // rows from top to bottom, four bytes a pixel, R, G, B and A, premultiplied.
  std::vector<uint8_t> GeneratePixels(Size size) const;

  // Copies data, sizes and the options of most symbologies. Type, colors, fonts, logo and captions below stay.
  static void CopySettings(BarcodeSettings& target, const BarcodeSettings& source);

 private:
  std::shared_ptr<const BarcodeSettings> settings_;
};

}  // namespace tavix
