#pragma once

#include <cstdint>
#include <optional>

#include "imaging/rasters.h"

namespace tavix {

// What a symbology says of a module before anybody looks: those of finder and timing patterns are the same in every
// symbol.
enum class KnownModule : uint8_t { Unknown, Light, Dark };
using KnownModules = Raster<KnownModule>;

// `is_dark(x, y)` returns nothing for modules that are not known.
template <typename IsDark>
KnownModules GatherKnownModules(int columns, int rows, IsDark is_dark) {
  KnownModules known(columns, rows, KnownModule::Unknown);
  for (int y = 0; y < rows; ++y) {
    for (int x = 0; x < columns; ++x) {
      const std::optional<bool> module = is_dark(x, y);
      if (module) known.Row(y)[x] = *module ? KnownModule::Dark : KnownModule::Light;
    }
  }
  return known;
}

}  // namespace tavix
