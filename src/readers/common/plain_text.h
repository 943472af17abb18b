#pragma once

#include <string>
#include <string_view>

namespace tavix {

class ScanContext;

// A decoded text as callers see it: a first FNC1 only says what the data is, any other separates elements and becomes
// the control character GS, or nothing when the scan wants it so. FNC2 and FNC3 are for the device.
std::u16string WithoutFunctionCharacters(const ScanContext& context, std::u16string_view text);

}  // namespace tavix
