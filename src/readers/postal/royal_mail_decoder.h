#pragma once

#include <optional>
#include <string>

#include "readers/postal/bar_text.h"

namespace tavix {

// The characters, the check character last. None unless it is right; none for a symbol that stands upside down.
std::optional<std::u16string> DecodeRoyalMail(const BarText& bars);

}  // namespace tavix
