#pragma once

#include <functional>
#include <vector>

#include "readers/postal/bar_finder.h"

namespace tavix {

// Finds bars that stand side by side at equal distances, as those of postal codes do and strokes of letters don't, and
// hands over each such row of neighbours, in order along the row. Every bar belongs to one row at most. A row may be a
// part of a symbol: where a stamp covers some bars, it ends.
void FindBarRows(const std::vector<Bar>& bars, int width, int height,
                 const std::function<void(const std::vector<Bar>& row)>& take);

}  // namespace tavix
