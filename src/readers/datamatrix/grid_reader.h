#pragma once

#include <optional>
#include <string>

#include "imaging/gray_image.h"
#include "readers/common/search_patience.h"
#include "readers/datamatrix/solid_corner.h"
#include "readers/datamatrix/symbol_grid.h"

namespace tavix {

// The text of a symbol whose modules lie about where `grid` says, FNC1 as kFnc1; the grid is moved to where they do.
// Most symbols are clean and need no more than one look. What looks like one on crumpled paper costs some of the
// patience, which counts modules.
std::optional<std::u16string> ReadGrid(const GrayImage& image, SymbolGrid& grid, Ink color,
                                       SearchPatience& net_patience);

}  // namespace tavix
