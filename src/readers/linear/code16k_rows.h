#pragma once

#include <vector>

#include "readers/common/scan_result.h"

namespace tavix {

// Puts together the rows that were read of Code 16K symbols, however many of these a picture holds: from each first row
// on, the rows that lie beneath each other. Several readings of a row stay together. What goes on from no other row
// begins a group of its own, without the rows in front of it.
std::vector<std::vector<ScanResult>> GroupCode16KRows(std::vector<ScanResult> rows);

}  // namespace tavix
