#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "readers/common/pattern_scan_line.h"
#include "symbology/databar_widths.h"

namespace tavix {

// What the readers of GS1 Databar do alike. A symbol is one row of characters and finders between narrow guards. It
// needs no quiet zone: one light module beside the bars is enough, and something dark may follow. So each reader looks
// at every bar of a line whether a row begins there.

// The places on a line where its elements begin, and behind them the end of the last one.
using DatabarEdges = std::span<const int64_t>;

// A character or a finder of a row.
struct DatabarPart {
  int Elements;
  int Modules;
};

struct DatabarSize {
  size_t Elements = 0;
  int Modules = 0;
};

// The size of several parts together.
DatabarSize MeasureDatabarParts(std::span<const DatabarPart> parts);

// Whether the elements, a bar first, may begin with a narrow guard and these parts, going by how wide each part is.
bool BeginsWithDatabarParts(DatabarEdges edges, std::span<const DatabarPart> parts);

// How many modules lie from one edge of a part to the next of its kind, both dark to light or both light to dark. Ink
// and blur move those by the same distance, which leaves this number right. `element` is the first of the two between
// them.
int CountDatabarModules(DatabarEdges part, int element, int part_modules);

// No character has more.
inline constexpr int kMaxDatabarElements = 14;

// The widths of a character, or an empty text when there is none. `is_mirrored`: it stands from right to left.
using DatabarMeasure = std::string (*)(DatabarEdges part, const DatabarCharacterKind& kind, bool is_mirrored);
std::string MeasureDatabarCharacter(DatabarEdges part, const DatabarCharacterKind& kind, bool is_mirrored);

// How far the elements of a finder are from a pattern.
float MeasureFinderDistance(DatabarEdges part, std::string_view widths);

// A number that fills up so many digits with zeros.
std::u16string ToDatabarDigits(int64_t number, size_t count);

struct DatabarSymbol {
  std::string Widths;  // what all elements should measure in modules, from the first guard bar to the last
  std::u16string Text;
  std::optional<std::u16string> CheckSum = {};
};

// One kind of symbol. Its rows begin with the guard bar.
struct DatabarKind {
  BarCodeReadType Type;
  // Finders bear out what is read from a damaged row. A check character alone is right too often by chance.
  bool HasFinders;
  // The parts of a row that may begin with these elements; none when there can't be one.
  std::span<const DatabarPart> (*FindParts)(DatabarEdges edges);
  // Reads a row of these parts.
  std::optional<DatabarSymbol> (*Read)(DatabarEdges row, std::span<const DatabarPart> parts, DatabarMeasure measure);
};

// Reports all symbols on the line.
void ReadDatabarLine(PatternScanLine& line, const DatabarKind& kind);

}  // namespace tavix
