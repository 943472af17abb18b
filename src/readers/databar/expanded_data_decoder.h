#pragma once

#include <optional>
#include <span>
#include <string>

namespace tavix {

// The elements in the data characters of a GS1 Databar Expanded symbol, 12 bits each: kFnc1, then identifiers and data
// as GS1 writes them, with kFnc1 where an element has to be ended. Nothing when no encoder writes such characters.
std::optional<std::u16string> DecodeExpandedData(std::span<const int> characters);

}  // namespace tavix
