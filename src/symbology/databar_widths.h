#pragma once

#include <span>
#include <string>
#include <string_view>

namespace tavix {

// Characters of GS1 Databar. A character is a run of spaces and bars over a fixed number of modules. Its elements fall
// into two halves: 0, the odd ones (first, third ...), and 1, the even ones. The sets of widths that a half can have
// are numbered in ascending order, and the numbers of both halves together are the value of the character.
//
// Widths are texts of digits, in the order of the elements.

// What the sets of one half have in common.
struct DatabarHalf {
  int Modules;  // the sum of the widths
  int Widest;
  int Sets;  // how many sets are in use, the first ones in order
};

// The characters with equally large halves: a range of values.
struct DatabarCharacterGroup {
  int FirstValue;
  DatabarHalf Halves[2];
};

// All characters that can stand in one place of a symbol.
struct DatabarCharacterKind {
  std::span<const DatabarCharacterGroup> Groups;  // in ascending order
  int HalfElements;
  // The half in which at least one element is one module wide. It tells a reader, who measures from edge to edge, how
  // wide the others are.
  int NarrowHalf;
  // The half whose set changes from one value to the next.
  int FastHalf;

  int Modules() const { return Groups[0].Halves[0].Modules + Groups[0].Halves[1].Modules; }
};

// The widths of a character. Throws ArgumentOutOfRangeException when no character has this value.
std::string DatabarCharacterWidths(const DatabarCharacterKind& kind, int value);

// The value of a character, or -1 when none has these widths.
int DatabarCharacterValue(const DatabarCharacterKind& kind, std::string_view widths);

// The widths from right to left: some parts of a symbol stand mirrored.
std::string MirrorWidths(std::string_view widths);

}  // namespace tavix
