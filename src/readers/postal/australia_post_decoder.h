#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "readers/postal/bar_text.h"

namespace tavix {

// The format code, the delivery point and, in the formats that have one, the customer's field. Damaged bars are
// corrected; none when too many are, and for a symbol that stands upside down.
// `customer_info_mode`: 0 reads the customer's field as characters, 1 as digits, any other gives its bars as 0 to 3.
std::optional<std::u16string> DecodeAustraliaPost(const BarText& bars, int32_t customer_info_mode);

}  // namespace tavix
