#pragma once

#include <optional>
#include <vector>

#include "readers/linear/decoded_text.h"

namespace tavix {

class ScanContext;

// Reports single rows of Code 16K symbols, with their RowNumber. The text of a row is its five symbol values, one
// character each: only AssembleCode16K makes something of it.
void ReadCode16KRow(PatternScanLine& line);

// The text and the check characters of the symbol to which all these rows belong, in any order and read any number of
// times. Nothing when a row is missing, the check characters are wrong or the symbol is of a mode that is not read.
std::optional<DecodedText> AssembleCode16K(const ScanContext& context, const std::vector<ScanResult>& rows);

}  // namespace tavix
