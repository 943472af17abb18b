#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "readers/databar/databar_row.h"

namespace tavix {

// Rows that don't show all of their characters as they stand.

// The row as it would be on a flat label. On a bottle modules get narrower toward the sides; how wide each part should
// be tells by how much. Empty when that makes no sense.
std::vector<int64_t> StraightenDatabarRow(DatabarEdges row, std::span<const DatabarPart> parts);

// The row with bars as wide as they were drawn, whatever ink and blur have made of them. Empty when its elements are no
// whole numbers of modules, not even roughly.
std::vector<int64_t> UndoDatabarGrowth(DatabarEdges row, std::span<const DatabarPart> parts);

// The character that comes closest to the elements: a DatabarMeasure for rows whose bars have their right width.
std::string FindNearestDatabarCharacter(DatabarEdges part, const DatabarCharacterKind& kind, bool is_mirrored);

}  // namespace tavix
