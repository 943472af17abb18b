#pragma once

#include "readers/linear/decoded_text.h"

namespace tavix {

const SymbologyDefinition& Code39Definition();

// The text between the start and the stop character, as drawn.
std::u16string ToCode39Text(const RowReading& reading);

// Plain and full ASCII have the same bars. A scan for both reports a text with shift pairs as full ASCII only.
void ReadCode39(PatternScanLine& line);
void ReadCode39Extended(PatternScanLine& line);

}  // namespace tavix
