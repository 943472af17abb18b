#include "readers/databar/databar_row.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numeric>
#include <utility>
#include <vector>

#include "readers/common/plain_text.h"
#include "readers/common/width_fit.h"
#include "readers/databar/damaged_databar_row.h"

namespace tavix {
namespace {

int64_t Width(DatabarEdges edges) { return edges.back() - edges.front(); }

// Whether an element may be one module, thinner or thicker by ink and blur.
bool IsNarrow(int64_t width, int64_t total, int total_modules) {
  return 4 * width * total_modules >= total && width * total_modules <= 2 * total;
}

// The row with which these elements begin: a guard, the parts and another guard. Empty when there is none.
DatabarEdges FindRow(DatabarEdges edges, std::span<const DatabarPart> parts) {
  if (parts.empty() || !BeginsWithDatabarParts(edges, parts)) return {};
  const DatabarSize size = MeasureDatabarParts(parts);
  const size_t end = 1 + size.Elements;
  // The row ends with a bar, in front of which there may be a guard space.
  const size_t behind = end + end % 2 + 1;
  if (behind >= edges.size()) return {};
  // A line that ends within the last bar has a quiet zone in its place.
  const DatabarEdges row = edges.first(std::min(behind + 1, edges.size() - 1));
  const int64_t total = edges[end] - edges[1];
  for (size_t guard = end; guard + 1 < row.size(); ++guard) {
    if (!IsNarrow(row[guard + 1] - row[guard], total, size.Modules)) return {};
  }
  return row;
}

std::optional<ScanResult> ReadRow(DatabarEdges row, std::span<const DatabarPart> parts, const DatabarKind& kind,
                                  DatabarMeasure measure) {
  constexpr float kLeastConfidence = 65;
  if (row.empty()) return std::nullopt;
  std::optional<DatabarSymbol> symbol = kind.Read(row, parts, measure);
  if (!symbol || symbol->Text.empty()) return std::nullopt;
  std::vector<int32_t> runs(row.size() - 1);
  for (size_t i = 0; i < runs.size(); ++i) runs[i] = static_cast<int32_t>(row[i + 1] - row[i]);
  const WidthFit fit = MeasureWidthFit(
      runs, [&](size_t i) { return static_cast<float>(symbol->Widths[i] - '0'); },
      [](float width) { return std::clamp(std::round(width), 1.0f, 9.0f); });
  if (fit.Confidence < kLeastConfidence || fit.IsDoubtful) return std::nullopt;
  ScanResult result(std::move(symbol->Text), kind.Type);
  result.CheckSum = std::move(symbol->CheckSum);
  result.Confidence = fit.Confidence;
  return result;
}

std::optional<ScanResult> ReadDamagedRow(DatabarEdges row, std::span<const DatabarPart> parts,
                                         const DatabarKind& kind) {
  const std::vector<int64_t> straight = StraightenDatabarRow(row, parts);
  if (straight.empty()) return std::nullopt;
  std::optional<ScanResult> symbol = ReadRow(straight, parts, kind, MeasureDatabarCharacter);
  if (symbol || !kind.HasFinders) return symbol;
  return ReadRow(UndoDatabarGrowth(straight, parts), parts, kind, FindNearestDatabarCharacter);
}

std::vector<ScanResult> FindSymbols(const PatternScanLine& line, const DatabarKind& kind) {
  const std::vector<int32_t>& runs = line.GetRunLengths();
  std::vector<int64_t> edges(runs.size() + 1);
  std::partial_sum(runs.begin(), runs.end(), edges.begin() + 1, std::plus<int64_t>());

  std::vector<ScanResult> symbols;
  for (size_t start = 1; start < runs.size(); start += 2) {
    const DatabarEdges rest = DatabarEdges(edges).subspan(start);
    const std::span<const DatabarPart> parts = kind.FindParts(rest);
    const DatabarEdges row = FindRow(rest, parts);
    if (row.empty()) continue;
    std::optional<ScanResult> symbol = ReadRow(row, parts, kind, MeasureDatabarCharacter);
    if (!symbol) symbol = ReadDamagedRow(row, parts, kind);
    if (!symbol) continue;
    symbol->SetText(WithoutFunctionCharacters(line.Context(), symbol->Text));
    symbol->StartIndex = static_cast<int32_t>(start);
    symbol->EndIndex = static_cast<int32_t>(start + row.size() - 2);
    symbols.push_back(std::move(*symbol));
    start += row.size() - 2;
  }
  return symbols;
}

// What was read from a line. It is offered several times, and to more than one type.
struct LineReadings : PatternScanLine::ReaderNotes {
  std::vector<std::pair<BarCodeReadType, std::vector<ScanResult>>> ByType;
};

}  // namespace

DatabarSize MeasureDatabarParts(std::span<const DatabarPart> parts) {
  DatabarSize size;
  for (const DatabarPart& part : parts) {
    size.Elements += part.Elements;
    size.Modules += part.Modules;
  }
  return size;
}

bool BeginsWithDatabarParts(DatabarEdges edges, std::span<const DatabarPart> parts) {
  const DatabarSize size = MeasureDatabarParts(parts);
  if (1 + size.Elements >= edges.size()) return false;
  const int64_t total = edges[1 + size.Elements] - edges[1];
  if (total == 0 || !IsNarrow(edges[1] - edges[0], total, size.Modules)) return false;
  size_t start = 1;
  return std::ranges::all_of(parts, [&](const DatabarPart& part) {
    // Two fifths: so much narrower than the middle are the sides of a symbol around a bottle.
    const int64_t width = (edges[start + part.Elements] - edges[start]) * size.Modules;
    start += part.Elements;
    const int64_t expected = total * part.Modules;
    return 5 * std::abs(width - expected) <= 2 * expected;
  });
}

int CountDatabarModules(DatabarEdges part, int element, int part_modules) {
  const int64_t total = Width(part);
  return static_cast<int>((2 * (part[element + 2] - part[element]) * part_modules + total) / (2 * total));
}

std::string MeasureDatabarCharacter(DatabarEdges part, const DatabarCharacterKind& kind, bool is_mirrored) {
  const int count = 2 * kind.HalfElements;
  const int modules = kind.Modules();

  // Each two neighbours are measured together. So the first width, taken for 0 here, settles all others.
  std::array<int, kMaxDatabarElements> widths = {};
  int sum = 0;
  for (int i = 0; i + 2 < count; ++i) {
    const int two = CountDatabarModules(part, is_mirrored ? count - 2 - i : i, modules);
    if (two < 2 || two > 9) return {};
    widths[i + 1] = two - widths[i];
    sum += widths[i];
  }
  widths[count - 1] = modules - sum - widths[count - 2];

  // It is what it must be for the narrow half to have an element of one module.
  int narrowest = widths[kind.NarrowHalf];
  for (int i = kind.NarrowHalf; i < count; i += 2) narrowest = std::min(narrowest, widths[i]);
  std::string text;
  for (int i = 0; i < count; ++i) {
    const int width = i % 2 == kind.NarrowHalf ? widths[i] - narrowest + 1 : widths[i] + narrowest - 1;
    if (width < 1 || width > 9) return {};
    text += static_cast<char>('0' + width);
  }
  return text;
}

float MeasureFinderDistance(DatabarEdges part, std::string_view widths) {
  constexpr float kModules = 15;
  const float module = static_cast<float>(Width(part)) / kModules;
  float distance = 0;
  for (size_t i = 0; i < widths.size(); ++i) {
    distance += std::abs(static_cast<float>(part[i + 1] - part[i]) / module - static_cast<float>(widths[i] - '0'));
  }
  return distance;
}

std::u16string ToDatabarDigits(int64_t number, size_t count) {
  std::u16string digits(count, u'0');
  for (size_t i = count; i-- > 0; number /= 10) digits[i] = static_cast<char16_t>(u'0' + number % 10);
  return digits;
}

void ReadDatabarLine(PatternScanLine& line, const DatabarKind& kind) {
  auto& by_type = line.GetNotes<LineReadings>().ByType;
  auto known = std::ranges::find(by_type, kind.Type, [](const auto& readings) { return readings.first; });
  if (known == by_type.end()) known = by_type.emplace(known, kind.Type, FindSymbols(line, kind));
  for (const ScanResult& symbol : known->second) line.AddResult(symbol);
}

}  // namespace tavix
