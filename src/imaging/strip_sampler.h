#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/point.h"
#include "imaging/gray_image.h"

namespace tavix {

// Neighbouring pixels of one colour on a line.
struct ColourRun {
  int Length = 0;
  int Start = 0;       // the index of its first pixel
  uint8_t Colour = 0;  // 0 or 255

  friend bool operator==(const ColourRun&, const ColourRun&) = default;
};

// A place on a line where the runs have the proportions of a pattern.
struct RunPatternMatch {
  float Score = 0;  // 1 for exact proportions
  int Start = 0;
  int End = 0;         // the index of its last pixel
  uint8_t Colour = 0;  // of its first run
};

// Cuts lines and strips out of an image and looks for patterns in their runs of colour.
namespace StripSampler {

// One row with the pixels at the points; `fill` for those outside the image.
GrayImage SamplePoints(const GrayImage& image, std::span<const Point> points, uint8_t fill);

// The pixels `from` to `to` of a row, with as many rows as `half` says on either side; rows outside the image are
// `fill`. The ends are moved into the image. Throws ArgumentException when the row or `from` lies outside.
GrayImage RowStrip(const GrayImage& image, int row, int from, int to, int half, uint8_t fill);
// The same along a column, laid down: what ran downwards runs to the right.
GrayImage ColumnStrip(const GrayImage& image, int column, int from, int to, int half, uint8_t fill);

// Pixels other than 0 count as 255.
std::vector<ColourRun> GetRuns(std::span<const uint8_t> pixels);

// Joins each run of the given colour and at most the given length with its two neighbours. The first run always stays.
std::vector<ColourRun> MergeShortRuns(std::span<const ColourRun> runs, uint8_t colour, int max_length);

// Compares the runs from `index` on with a pattern of run lengths in modules, `modules` in total. Nothing when a run is
// off by more than `max_deviation` modules or the score is below `min_score`. Throws ArgumentOutOfRangeException when
// there are too few runs.
std::optional<RunPatternMatch> MatchPattern(std::span<const ColourRun> runs, size_t index,
                                            std::span<const uint8_t> pattern, int modules, float max_deviation,
                                            float min_score);

// The index of the first match whose start and end both lie within the tolerance of those of `match`, or -1.
int FindNearMatch(std::span<const RunPatternMatch> matches, const RunPatternMatch& match, int tolerance);

}  // namespace StripSampler
}  // namespace tavix
