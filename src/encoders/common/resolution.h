#pragma once

namespace tavix {

// Dots per inch, above 0, by which sizes become pixels: DpiX for widths, DpiY for heights.
struct Resolution {
  float DpiX = 96;
  float DpiY = 96;
};

}  // namespace tavix
