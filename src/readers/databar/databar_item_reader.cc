#include "readers/databar/databar_item_reader.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "readers/databar/databar_row.h"
#include "symbology/check_digits.h"
#include "symbology/databar_groups.h"

namespace tavix {
namespace {

// The row of a composite symbol says so by a number that is larger by this much.
constexpr int64_t kOmniDirectionalLinkage = 10'000'000'000'000;
constexpr int64_t kLimitedLinkage = 2'015'133'531'096;

constexpr int64_t kOmniDirectionalNumbers = 10'000'000'000'000;
constexpr int64_t kLimitedNumbers = 2'000'000'000'000;

// The symbol that holds this number.
DatabarSymbol MakeItem(std::string widths, int64_t number) {
  const std::u16string digits = ToDatabarDigits(number, 13);
  return {std::move(widths), u"(01)" + digits, Gs1Mod10CheckDigit(digits)};
}

bool IsNearestFinder(DatabarEdges part, std::string_view finder, bool is_mirrored) {
  auto distance_to = [&](std::string_view widths) {
    return MeasureFinderDistance(part, is_mirrored ? MirrorWidths(widths) : std::string(widths));
  };
  const float distance = distance_to(finder);
  return std::ranges::none_of(kDatabarFinders, [&](std::string_view other) { return distance_to(other) < distance; });
}

constexpr DatabarPart kOmniDirectionalParts[] = {{8, 16}, {5, 15}, {8, 15}, {8, 15}, {5, 15}, {8, 16}};
constexpr DatabarPart kLimitedParts[] = {{14, 26}, {14, 18}, {14, 26}};

template <auto& Parts>
std::span<const DatabarPart> GetParts(DatabarEdges) {
  return Parts;
}

std::optional<DatabarSymbol> ReadOmniDirectionalRow(DatabarEdges row, std::span<const DatabarPart>,
                                                    DatabarMeasure measure) {
  // The right half stands mirrored, and so does the inside character within each half.
  struct Character {
    int Element;
    const DatabarCharacterKind& Kind;
    bool IsMirrored;
    std::string Widths = {};
    int Value = 0;
  };
  Character characters[] = {{1, kDatabarOutside, false},
                            {14, kDatabarInside, true},
                            {35, kDatabarOutside, true},
                            {22, kDatabarInside, false}};
  for (Character& character : characters) {
    character.Widths = measure(row.subspan(character.Element, 9), character.Kind, character.IsMirrored);
    character.Value = DatabarCharacterValue(character.Kind, character.Widths);
    if (character.Value < 0) return std::nullopt;
  }
  const auto& [left_outside, left_inside, right_outside, right_inside] = characters;

  const DatabarFinderPair finders =
      DatabarFinders(left_outside.Widths + left_inside.Widths + right_outside.Widths + right_inside.Widths);
  if (!IsNearestFinder(row.subspan(9, 6), finders.Left, false) ||
      !IsNearestFinder(row.subspan(30, 6), finders.Right, true)) {
    return std::nullopt;
  }
  int64_t number = int64_t{kDatabarHalfValues} * (kDatabarInsideValues * left_outside.Value + left_inside.Value) +
                   kDatabarInsideValues * right_outside.Value + right_inside.Value;
  if (number >= kOmniDirectionalLinkage) number -= kOmniDirectionalLinkage;
  if (number >= kOmniDirectionalNumbers) return std::nullopt;
  return MakeItem("1" + left_outside.Widths + std::string(finders.Left) + MirrorWidths(left_inside.Widths) +
                      right_inside.Widths + MirrorWidths(finders.Right) + MirrorWidths(right_outside.Widths) + "11",
                  number);
}

constexpr int kCheckModules = 18;

// Whether the runs may show any check character. Each ends with two narrow elements, so those before have 16 modules.
bool MayBeCheckCharacter(DatabarEdges part) {
  int modules = 0;
  for (int i = 0; i < 12; i += 2) modules += CountDatabarModules(part, i, kCheckModules);
  return modules == kCheckModules - 2;
}

// Whether the runs show the check character with these widths, by the distances between edges of one kind.
bool IsCheckCharacter(DatabarEdges part, std::string_view widths) {
  for (int i = 0; i + 2 < static_cast<int>(widths.size()); ++i) {
    if (CountDatabarModules(part, i, kCheckModules) != widths[i] - '0' + widths[i + 1] - '0') return false;
  }
  return true;
}

std::optional<DatabarSymbol> ReadLimitedRow(DatabarEdges row, std::span<const DatabarPart>, DatabarMeasure measure) {
  const DatabarEdges check_part = row.subspan(15, 15);
  if (!MayBeCheckCharacter(check_part)) return std::nullopt;
  const std::string left = measure(row.subspan(1, 15), kDatabarLimited, false);
  const int left_value = DatabarCharacterValue(kDatabarLimited, left);
  if (left_value < 0) return std::nullopt;
  const std::string right = measure(row.subspan(29, 15), kDatabarLimited, false);
  const int right_value = DatabarCharacterValue(kDatabarLimited, right);
  if (right_value < 0) return std::nullopt;
  const std::string check(DatabarLimitedCheckWidths(left + right));
  if (!IsCheckCharacter(check_part, check)) return std::nullopt;

  int64_t number = int64_t{kDatabarLimitedValues} * left_value + right_value;
  if (number >= kLimitedLinkage) number -= kLimitedLinkage;
  if (number >= kLimitedNumbers) return std::nullopt;
  return MakeItem("1" + left + check + right + "11", number);
}

}  // namespace

void ReadDatabarOmniDirectional(PatternScanLine& line) {
  ReadDatabarLine(line, {BarCodeReadType::DatabarOmniDirectional, /*HasFinders=*/true, GetParts<kOmniDirectionalParts>,
                         ReadOmniDirectionalRow});
}

void ReadDatabarLimited(PatternScanLine& line) {
  ReadDatabarLine(line,
                  {BarCodeReadType::DatabarLimited, /*HasFinders=*/false, GetParts<kLimitedParts>, ReadLimitedRow});
}

}  // namespace tavix
