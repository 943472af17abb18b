#pragma once

#include <optional>
#include <string>

#include "readers/postal/bar_text.h"

namespace tavix {

// The 20 digits of the tracking code and the 0, 5, 9 or 11 of the ZIP code. None unless the frame check sequence is
// right; none for a symbol that stands upside down.
std::optional<std::u16string> DecodeIntelligentMail(const BarText& bars);

}  // namespace tavix
