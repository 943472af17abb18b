#pragma once

#include <string>
#include <string_view>

#include "readers/common/pattern_scan_line.h"
#include "readers/linear/pattern_table.h"

namespace tavix {

void ReadEan13(PatternScanLine& line);
void ReadEan8(PatternScanLine& line);
// The same symbol is an EAN-13 that begins with 0: a scan for both types finds both.
void ReadUpcA(PatternScanLine& line);

// Numbers that are printed as EAN-13 and begin with digits of their own. Of a journal's number the eight characters of
// its ISSN are reported, of the others all but the check digit.
void ReadIsbn(PatternScanLine& line);
void ReadIssn(PatternScanLine& line);
void ReadIsmn(PatternScanLine& line);

// For what else has EAN digits: those of set A have the values 0 to 9, those of set B the values 10 to 19.
PatternTable EanDigitsInBothSets();
// The sets of the digits, A or B.
std::string ParityOf(std::u16string_view values);

}  // namespace tavix
