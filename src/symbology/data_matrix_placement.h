#pragma once

#include <vector>

#include "base/point.h"
#include "symbology/data_matrix_sizes.h"

namespace tavix {

// The modules of a Data Matrix symbol that carry its codewords, in the order of their bits: the first codeword first,
// its highest bit first. X is the column in the whole symbol, Y the row, from 0 at the top left.
std::vector<Point> DataMatrixDataModules(const DataMatrixSize& size);

}  // namespace tavix
