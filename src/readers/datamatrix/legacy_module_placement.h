#pragma once

#include <vector>

namespace tavix {

// The sides of the old Data Matrix symbols (ECC 000 to 140) are odd.
inline constexpr int kLeastLegacySide = 9;
inline constexpr int kGreatestLegacySide = 49;

// For each module inside the finder and timing lines, row by row from the top, the number of the bit that it shows.
// `side` is that of the area, 7 to 47: the symbol's less 2.
std::vector<int> LegacyBitNumbers(int side);

}  // namespace tavix
