#include "readers/linear/pharmacode_reader.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "readers/common/scan_context.h"
#include "readers/linear/decoded_text.h"

namespace tavix {
namespace {

constexpr size_t kMinBars = 4;
constexpr size_t kMaxBars = 16;
constexpr size_t kManyBars = 8;
constexpr int kLeastBar = 2;  // pixels: narrower bars cannot be told from wide ones
// The least quiet zone, in narrow bars and in spaces: where a bar has faded, two spaces and it are a wide space.
constexpr int kQuietBars = 7;
constexpr int kQuietSpaces = 3;

// Whether widths that should be equal are, within a pixel and a fifth.
bool AreEqual(int32_t a, int32_t b) { return std::abs(a - b) <= 1 + std::max(a, b) / 5; }

// The first and the last one of equal spaces in a row.
struct EqualSpaces {
  size_t First;
  size_t Last;

  size_t CountBars() const { return (Last - First) / 2 + 2; }
};

// All rows with enough bars, the longest first.
std::vector<EqualSpaces> FindEqualSpaces(const std::vector<int32_t>& runs) {
  std::vector<EqualSpaces> rows;
  // The outermost runs are quiet zones.
  for (size_t first = 2; first + 2 < runs.size();) {
    size_t next = first + 2;
    while (next + 2 < runs.size() && AreEqual(runs[next], runs[first])) next += 2;
    const EqualSpaces row = {first, next - 2};
    if (row.CountBars() >= kMinBars) rows.push_back(row);
    first = next;
  }
  std::ranges::stable_sort(rows, std::greater(), &EqualSpaces::CountBars);
  return rows;
}

std::optional<ScanResult> ReadBars(const PatternScanLine& line, EqualSpaces spaces) {
  const std::vector<int32_t>& runs = line.GetRunLengths();
  const size_t bars = spaces.CountBars();
  if (bars > kMaxBars) return std::nullopt;
  const int32_t space = runs[spaces.First];
  const size_t first = spaces.First - 1;
  const size_t last = spaces.Last + 1;

  int32_t narrow = runs[first];
  int32_t wide = narrow;
  for (size_t bar = first; bar <= last; bar += 2) {
    narrow = std::min(narrow, runs[bar]);
    wide = std::max(wide, runs[bar]);
  }
  if (narrow < kLeastBar) return std::nullopt;
  const int64_t quiet = std::max(int64_t{kQuietBars} * narrow, int64_t{kQuietSpaces} * space);
  if (runs[first - 1] < quiet || runs[last + 1] < quiet) return std::nullopt;
  // Wide bars are about three times as wide as narrow ones, the spaces lie between them.
  const int64_t wide_limit = 4 * int64_t{narrow};
  if (wide <= wide_limit / 2 || wide > wide_limit || space < narrow || space > wide) return std::nullopt;

  // From the right, bars are worth 1, 2, 4 ..., wide ones twice as much.
  int value = 0;
  size_t wide_bars = 0;
  for (size_t bar = first; bar <= last; bar += 2) {
    const bool is_wide = AreEqual(runs[bar], wide);
    if (!is_wide && !AreEqual(runs[bar], narrow)) return std::nullopt;
    value = 2 * value + (is_wide ? 2 : 1);
    wide_bars += is_wide;
  }
  // Stripes of which the outermost is cut off, and paragraphs with a short last line: only those who ask for
  // Pharmacodes mean such a number.
  const bool is_end_narrow = !AreEqual(runs[first], wide) || !AreEqual(runs[last], wide);
  const bool is_asked_for = line.Context().GetReadTypeMask() == BarCodeReadType::Pharmacode;
  if (!is_asked_for && bars >= kManyBars && wide_bars == bars - 1 && is_end_narrow) return std::nullopt;

  ScanResult result(ToDecimal(value), BarCodeReadType::Pharmacode);
  result.StartIndex = static_cast<int32_t>(first);
  result.EndIndex = static_cast<int32_t>(last);
  result.Confidence = 100;
  return result;
}

}  // namespace

void ReadPharmacode(PatternScanLine& line) {
  // Read from its other end, a symbol is another number.
  if (line.Reversed) return;
  // Bars that go on for longer than a symbol show that the line crosses something else.
  for (const EqualSpaces spaces : FindEqualSpaces(line.GetRunLengths())) {
    std::optional<ScanResult> result = ReadBars(line, spaces);
    if (!result) return;
    line.AddResult(std::move(*result));
  }
}

}  // namespace tavix
