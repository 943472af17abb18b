#include "readers/databar/databar_expanded_reader.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "readers/databar/databar_row.h"
#include "readers/databar/expanded_data_decoder.h"
#include "symbology/databar_groups.h"
#include "symbology/gs1_application_identifiers.h"

namespace tavix {
namespace {

constexpr DatabarPart kCharacter = {8, 17};
constexpr DatabarPart kFinder = {5, 15};
constexpr size_t kMaxCharacters = 22;

// The longest row; all others begin like it. A finder stands between two characters, the last one perhaps behind a
// single one.
constexpr auto kParts = [] {
  std::array<DatabarPart, kMaxCharacters / 2 * 3> parts{};
  for (size_t i = 0; i < parts.size(); ++i) parts[i] = i % 3 == 1 ? kFinder : kCharacter;
  return parts;
}();

bool IsNearestFinder(DatabarEdges part, char finder) {
  const float distance = MeasureFinderDistance(part, DatabarExpandedFinderWidths(finder));
  return std::ranges::none_of(std::string_view("ABCDEFabcdef"), [&](char other) {
    return MeasureFinderDistance(part, DatabarExpandedFinderWidths(other)) < distance;
  });
}

// The character that stands first checks the others and also tells how many characters there are.
std::span<const DatabarPart> FindParts(DatabarEdges edges) {
  const std::span<const DatabarPart> parts = kParts;
  if (!BeginsWithDatabarParts(edges, parts.first(2))) return {};
  const std::string widths = MeasureDatabarCharacter(edges.subspan(1, 9), kDatabarExpanded, false);
  const int check = DatabarCharacterValue(kDatabarExpanded, widths);
  if (check < 0) return {};
  const size_t character_count = DatabarExpandedCharacterCount(check);
  return character_count <= kMaxCharacters ? parts.first((3 * character_count + 1) / 2) : parts.first(0);
}

std::optional<DatabarSymbol> ReadExpandedRow(DatabarEdges row, std::span<const DatabarPart> parts,
                                             DatabarMeasure measure) {
  std::string_view finders = DatabarExpandedFinders(2 * parts.size() / 3);
  std::string widths = "1";
  std::string data_widths;
  std::vector<int> values;
  for (const DatabarPart& part : parts) {
    const DatabarEdges edges = row.subspan(widths.size(), part.Elements + 1);
    if (part.Elements == kFinder.Elements) {
      if (!IsNearestFinder(edges, finders[0])) return std::nullopt;
      widths += DatabarExpandedFinderWidths(finders[0]);
      finders.remove_prefix(1);
      continue;
    }
    const bool is_behind_finder = values.size() % 2 == 1;
    const std::string character = measure(edges, kDatabarExpanded, is_behind_finder);
    const int value = DatabarCharacterValue(kDatabarExpanded, character);
    const bool is_check = values.empty();
    if (value < 0 || (!is_check && value >= 1 << kDatabarExpandedCharacterBits)) return std::nullopt;
    if (!is_check) data_widths += character;
    values.push_back(value);
    widths += is_behind_finder ? MirrorWidths(character) : character;
  }
  if (DatabarExpandedCheckValue(data_widths) != values[0]) return std::nullopt;
  const std::optional<std::u16string> data = DecodeExpandedData(std::span(values).subspan(1));
  if (!data) return std::nullopt;
  widths += widths.size() % 2 == 0 ? "1" : "11";
  return DatabarSymbol{std::move(widths), Gs1ApplicationIdentifiers::ParseElementString(*data).Text};
}

}  // namespace

void ReadDatabarExpanded(PatternScanLine& line) {
  ReadDatabarLine(line, {BarCodeReadType::DatabarExpanded, /*HasFinders=*/true, FindParts, ReadExpandedRow});
}

}  // namespace tavix
