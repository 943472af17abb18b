#pragma once

#include <vector>

#include "imaging/gray_image.h"
#include "readers/location/barcode_candidate.h"

namespace tavix {

// Finds barcodes as groups of parallel dark regions in a black-and-white image (0 and 255).
struct BarRegionDetector {
  std::vector<BarcodeCandidate> Candidates;  // those with the most bars first

  // The crops of the candidates are cut out of `source`, an image of the same size.
  BarRegionDetector(const GrayImage& binary, const GrayImage& source);
};

}  // namespace tavix
