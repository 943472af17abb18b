#include "readers/pdf417/micro_pdf417_grid.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "readers/pdf417/pattern_likeness.h"
#include "readers/pdf417/row_walker.h"
#include "symbology/micro_pdf417_tables.h"

namespace tavix {
namespace {

constexpr int kAddressModules = 10;

// The index of a row's pattern, the first row's number being `first`.
int GetAddress(int first, int row) { return (first - 1 + row) % kRowAddressCount; }

GuardSamples SampleAddress(const RowWalker& walker, const ChangedColumn& column, double line) {
  GuardSamples samples(Guard::SideRowAddress);
  std::array<float, (kAddressModules + 2) * GuardSamples::kPerModule> grays;
  column.Sample(walker.Image(), line, 1, grays);
  for (int i = 0; i < samples.Count(); ++i) samples[i] = -grays[i];
  samples.Normalise();
  return samples;
}

// How much each line of the current column looks like each row address, kRowAddressCount values a line. Above and below
// the guard there are none: what looks like some belongs to the next symbol.
std::vector<float> ScoreAddresses(const RowWalker& walker) {
  const double margin = walker.LinesPerModule();
  const auto patterns = GetGuardPatterns(Guard::SideRowAddress, walker.Blur());
  std::vector<float> scores;
  scores.reserve(patterns.size() * walker.Column().Lines());
  for (int line = 0; line < walker.Column().Lines(); ++line) {
    if (line < walker.FirstLine() - margin || line > walker.LastLine() + margin) {
      scores.resize(scores.size() + patterns.size());
      continue;
    }
    const GuardSamples samples = SampleAddress(walker, walker.Column(), line);
    for (const GuardSamples& pattern : patterns) scores.push_back(samples.Correlate(pattern));
  }
  return scores;
}

RowWalker::RowFit FindRows(RowWalker& walker, std::span<const float> scores, int first, int rows) {
  std::vector<float> likeness;
  likeness.reserve(scores.size() / kRowAddressCount * rows);
  for (size_t line = 0; line < scores.size(); line += kRowAddressCount) {
    for (int row = 0; row < rows; ++row) likeness.push_back(scores[line + GetAddress(first, row)]);
  }
  return walker.FindRows(likeness, rows);
}

// Steps to the next column, which holds row addresses beginning with the number `first`. Returns how well they fit.
double StepToAddresses(RowWalker& walker, Guard kind, int first) {
  const auto patterns = GetGuardPatterns(kind, walker.Blur());
  const RowWalker::Measure measure = [&](const ChangedColumn& column) {
    return walker.MeasureRows([&](double line, int row) {
      return SampleAddress(walker, column, line).Correlate(patterns[GetAddress(first, row)]);
    });
  };
  SymbolColumn next = walker.Column().GetNext(kAddressModules);
  double score = measure(next);
  walker.SetColumn(walker.Refine(std::move(next), measure, score));
  return score;
}

// The row addresses hardly tell how the rows lie: turns the lines about them until they follow the codewords beside.
// `growth` is how much wider the next column is than expected, as a share. False when there are no codewords.
bool TurnToCodewords(RowWalker& walker, double growth, std::span<const int> clusters) {
  constexpr double kMostDrop = 0.6;
  constexpr double kDropStep = 0.06;
  constexpr double kModulesToNext = (kAddressModules + CodewordScores::kModules) / 2.0;
  constexpr double kLeastScore = 0.7;
  // Where borders lie between pixels, flat row addresses may look a bit more like bent ones.
  const std::array<double, 4> widths = {growth, growth - 0.06, growth + 0.06, 0};
  const SymbolColumn addresses = walker.Column();
  SymbolColumn best = addresses;
  double best_score = kLeastScore;
  auto turn = [&](double drop, double drop_growth) {
    const SymbolColumn turned = walker
                                    .Change(addresses, {.Drop = drop,
                                                        .Shift = -drop * kAddressModules / 2,
                                                        .DropGrowth = drop_growth,
                                                        .ShiftGrowth = -drop_growth * kAddressModules / 2})
                                    .Apply();
    const SymbolColumn next = turned.GetNext(CodewordScores::kModules);
    for (double width : std::span(widths).first(growth == 0 ? 3 : 4)) {
      const ChangedColumn changed = walker.Change(next, {.Width = width});
      const double score = walker.MeasureRows(
          [&](double line, int row) { return walker.ScoreLine(changed, line).FindBestScore(clusters[row]); },
          best_score);
      if (score <= best_score) continue;
      best_score = score;
      best = turned;
    }
  };
  // What comes nearer grows in width twice as fast as in height; what is bent grows in width alone.
  const double drop_growth = growth / kModulesToNext / 2 * walker.HalfHeight();
  for (double drop = -kMostDrop; drop < kMostDrop + kDropStep / 2; drop += kDropStep) {
    turn(drop, 0);
    if (growth != 0) turn(drop, drop_growth);
  }
  walker.SetColumn(std::move(best));
  return best_score > kLeastScore;
}

std::vector<int> GetClusters(const MicroPdf417Size& size) {
  std::vector<int> clusters;
  for (int row = 0; row < size.Rows; ++row) clusters.push_back(GetAddress(size.LeftAddress, row) % 3);
  return clusters;
}

// Reads from the row addresses at one end, where the walker stands, to those at the other. Nothing when there are none.
std::optional<CodewordGrid> ReadGrid(RowWalker walker, const MicroPdf417Size& size, bool is_leftward) {
  constexpr double kLeastScore = 0.5;
  const std::vector<int> clusters = GetClusters(size);
  CodewordGrid grid(size.Rows, size.Columns, size.CheckCount);
  const double top = walker.RowEdge(0);
  const double bottom = walker.RowEdge(size.Rows);
  const Vector2 near_top = walker.Column().Near(top);
  const Vector2 near_bottom = walker.Column().Near(bottom);
  // The addresses in the center of wide symbols have two columns at their right.
  const int columns_to_center = size.CenterAddress == 0 ? size.Columns : is_leftward ? 2 : size.Columns - 2;
  for (int i = 0; i < size.Columns; ++i) {
    if (i == columns_to_center && StepToAddresses(walker, Guard::CenterRowAddress, size.CenterAddress) < kLeastScore) {
      return std::nullopt;
    }
    walker.StepToCodewords(clusters);
    const int column = is_leftward ? size.Columns - 1 - i : i;
    for (int row = 0; row < size.Rows; ++row) {
      grid.Codewords[row * size.Columns + column] = walker.ScoreRow(row).FindBest(clusters[row]);
    }
  }
  const int last_address = is_leftward ? size.LeftAddress : size.RightAddress;
  if (StepToAddresses(walker, Guard::SideRowAddress, last_address) < kLeastScore) return std::nullopt;

  // Behind the addresses at the right stands a bar.
  const Vector2 far_top = walker.Column().Far(top);
  const Vector2 far_bottom = walker.Column().Far(bottom);
  const Vector2 bar = walker.Column().Module((top + bottom) / 2);
  if (is_leftward) {
    grid.Corners = {far_top, near_top + bar, near_bottom + bar, far_bottom};
  } else {
    grid.Corners = {near_top, far_top + bar, far_bottom + bar, near_bottom};
  }
  return grid;
}

}  // namespace

bool ReadMicroPdf417Grid(const GrayImage& image, const GuardTrack& guard,
                         const std::function<bool(const CodewordGrid&)>& accept) {
  constexpr double kLeastScore = 0.8;
  constexpr double kOutside = 0.7;    // what a line beside the symbol is worth
  constexpr double kGoodShare = 0.9;  // of the best rows
  // The growth is that of the ten modules of an address; the middle of a codeword lies farther away.
  const double growth = guard.Growth * (kAddressModules + CodewordScores::kModules) / 2 / kAddressModules;

  // Several sizes have the same rows, and differ in their columns.
  struct Rows {
    std::vector<const MicroPdf417Size*> Sizes;
    RowWalker Walker;
    int FirstAddress;
    bool IsLeftward;
    double Value;  // grows with how well the rows fit, and with how many of the lines they explain
  };
  std::vector<Rows> candidates;
  // The lines across the guard are the same whichever way the symbol is read from there.
  const std::vector<float> scores = ScoreAddresses(RowWalker(image, guard, false));
  for (bool is_leftward : {false, true}) {
    const RowWalker start(image, guard, is_leftward);
    for (const MicroPdf417Size& size : kMicroPdf417Sizes) {
      const auto known = std::find_if(candidates.begin(), candidates.end(), [&](const Rows& rows) {
        const MicroPdf417Size& other = *rows.Sizes[0];
        return rows.IsLeftward == is_leftward && other.Rows == size.Rows && other.LeftAddress == size.LeftAddress &&
               other.RightAddress == size.RightAddress;
      });
      if (known != candidates.end()) {
        known->Sizes.push_back(&size);
        continue;
      }
      RowWalker walker = start;
      const int first_address = is_leftward ? size.RightAddress : size.LeftAddress;
      const RowWalker::RowFit fit = FindRows(walker, scores, first_address, size.Rows);
      if (fit.Score < kLeastScore) continue;
      const double value = (fit.Score - kOutside) * fit.Lines * fit.Share;
      candidates.push_back({{&size}, std::move(walker), first_address, is_leftward, value});
    }
  }

  double best_value = 0;
  for (const Rows& rows : candidates) best_value = std::max(best_value, rows.Value);
  for (Rows& rows : candidates) {
    if (rows.Value < kGoodShare * best_value) continue;
    const MicroPdf417Size& first_size = *rows.Sizes[0];
    if (!TurnToCodewords(rows.Walker, rows.IsLeftward ? -growth : growth, GetClusters(first_size))) continue;
    FindRows(rows.Walker, ScoreAddresses(rows.Walker), rows.FirstAddress, first_size.Rows);
    for (const MicroPdf417Size* size : rows.Sizes) {
      const std::optional<CodewordGrid> grid = ReadGrid(rows.Walker, *size, rows.IsLeftward);
      if (grid && accept(*grid)) return true;
    }
  }
  return false;
}

}  // namespace tavix
