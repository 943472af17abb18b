#pragma once

#include "readers/common/pattern_scan_line.h"

namespace tavix {

void ReadStandard2of5(PatternScanLine& line);
void ReadIata2of5(PatternScanLine& line);
void ReadMatrix2of5(PatternScanLine& line);

// Symbols with the bars of Interleaved 2 of 5. Their length and check digit tell them apart, so that one symbol may be
// reported as several types.
void ReadInterleaved2of5(PatternScanLine& line);
void ReadItalianPost25(PatternScanLine& line);
void ReadItf14(PatternScanLine& line);
void ReadItf6(PatternScanLine& line);
void ReadOpc(PatternScanLine& line);
// Numbers of another length are reported as Interleaved 2 of 5.
void ReadDeutschePostIdentcode(PatternScanLine& line);
void ReadDeutschePostLeitcode(PatternScanLine& line);

}  // namespace tavix
