#pragma once

#include <string>
#include <vector>

#include "symbology/data_matrix_sizes.h"

namespace tavix {

// The whole symbol as element characters: a line of 1 (dark) and 0 for each row of modules, each ended by a line feed.
// `codewords` are as many as the size has data codewords.
std::string BuildDataMatrixSymbol(const DataMatrixSize& size, std::vector<int> codewords);

}  // namespace tavix
