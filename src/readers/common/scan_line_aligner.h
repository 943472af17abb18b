#pragma once

#include <cstdint>
#include <span>

namespace tavix {

// Whether two neighbouring parallel scan lines cross different bars: each run of the first is held against the run of
// the second that lies beside it, and together they differ by more than 14 % of the first line's length.
bool RunsDiffer(std::span<const int32_t> runs, std::span<const int32_t> neighbor);

}  // namespace tavix
