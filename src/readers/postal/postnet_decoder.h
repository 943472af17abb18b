#pragma once

#include <optional>
#include <string>

#include "readers/postal/bar_text.h"

namespace tavix {

// The digits, the check digit last. None unless it is right; none for a symbol that stands upside down.
std::optional<std::u16string> DecodePostnet(const BarText& bars);
std::optional<std::u16string> DecodePlanet(const BarText& bars);

}  // namespace tavix
