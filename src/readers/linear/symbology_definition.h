#pragma once

#include <string>
#include <vector>

#include "readers/linear/pattern_table.h"

namespace tavix {

struct RowReading;

// How a linear symbology is laid out along a scan line: a start pattern, the characters, a stop pattern, all beginning
// with a bar or all with a space, and quiet zones around them.
//
// A definition is made once and lives as long as the program: its address names the symbology.
struct SymbologyDefinition {
  PatternTable Start;
  PatternTable Characters;
  PatternTable Stop;
  // The least width of a quiet zone, in narrow elements. Printed symbols have more.
  float QuietZone;
  // A narrow space stands behind the start pattern and behind each character.
  bool HasGaps = false;
  // How many characters a symbol has; 0: any number.
  int CharacterCount = 0;
  // A guard between the halves of a symbol, and the characters behind it.
  PatternTable CentreGuard = {};
  PatternTable RightCharacters = {};
  // For digits that stand in one of two sets, of ten patterns each: the rows of sets, A or B, that there are, from the
  // first digit on.
  std::vector<std::string> Parities = {};
  // Whether the check characters of a reading are right. Null for a symbology that has none, or may lack them.
  bool (*HasRightCheck)(const RowReading& reading) = nullptr;
  // Whether they are hardly ever right by chance, as a single check digit is once in ten times. Then they can also tell
  // which of two choices for a damaged character is right.
  bool HasStrongCheck = false;

  int GapElements() const { return HasGaps ? 1 : 0; }
  bool HasHalves() const { return !CentreGuard.IsEmpty(); }
  // The table for the character at `position`.
  const PatternTable& CharactersAt(size_t position) const {
    return HasHalves() && position >= static_cast<size_t>(CharacterCount) / 2 ? RightCharacters : Characters;
  }
};

}  // namespace tavix
