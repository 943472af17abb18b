#pragma once

#include <optional>
#include <vector>

#include "base/point.h"
#include "symbology/data_matrix_sizes.h"

namespace tavix {

// The modules of a Data Matrix symbol that carry its codewords, in the order of their bits: the first codeword first,
// its highest bit first. X is the column in the whole symbol, Y the row, from 0 at the top left.
std::vector<Point> DataMatrixDataModules(const DataMatrixSize& size);

// Whether a module of the finder and timing lines around each region is dark. Nothing for all others.
std::optional<bool> IsDataMatrixPatternDark(const DataMatrixSize& size, Point module);

}  // namespace tavix
