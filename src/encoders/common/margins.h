#pragma once

namespace tavix {

// The room around a symbol, in the unit of the settings.
struct Margins {
  float Left = 4;
  float Right = 4;
  float Top = 1;
  float Bottom = 1;
};

}  // namespace tavix
