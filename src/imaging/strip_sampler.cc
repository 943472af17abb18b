#include "imaging/strip_sampler.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>

#include "base/exception.h"

namespace tavix::StripSampler {
namespace {

// A strip along lines of `length` pixels, of which the image has `count`; get_line(i) gives line i.
template <typename GetLine>
GrayImage CutStrip(int line, int count, int from, int to, int length, int half, uint8_t fill, GetLine get_line) {
  from = std::max(from, 0);
  if (line < 0 || line >= count || from >= length) {
    throw ArgumentException("No strip starts at pixel " + std::to_string(from) + " of line " + std::to_string(line) +
                            ": the image has " + std::to_string(count) + " lines of " + std::to_string(length) +
                            " pixels.");
  }
  to = std::max(from, std::min(to, length - 1));

  GrayImage strip(to - from + 1, 2 * half + 1, fill);
  for (int i = 0; i < strip.Height; ++i) {
    int source = line - half + i;
    if (source < 0 || source >= count) continue;
    PixelLine pixels = get_line(source);
    for (int x = 0; x < strip.Width; ++x) strip.Row(i)[x] = pixels[from + x];
  }
  return strip;
}

}  // namespace

GrayImage SamplePoints(const GrayImage& image, std::span<const Point> points, uint8_t fill) {
  GrayImage line(static_cast<int>(points.size()), 1, kUnfilled);
  std::transform(points.begin(), points.end(), line.Pixels.begin(),
                 [&](Point point) { return image.Contains(point) ? image.Row(point.Y)[point.X] : fill; });
  return line;
}

GrayImage RowStrip(const GrayImage& image, int row, int from, int to, int half, uint8_t fill) {
  return CutStrip(row, image.Height, from, to, image.Width, half, fill, [&](int y) { return image.GetRow(y); });
}

GrayImage ColumnStrip(const GrayImage& image, int column, int from, int to, int half, uint8_t fill) {
  return CutStrip(column, image.Width, from, to, image.Height, half, fill, [&](int x) { return image.GetColumn(x); });
}

std::vector<ColourRun> GetRuns(std::span<const uint8_t> pixels) {
  std::vector<ColourRun> runs;
  int count = static_cast<int>(pixels.size());
  for (int start = 0, end = 0; start < count; start = end) {
    bool is_light = pixels[start] != 0;
    while (end < count && (pixels[end] != 0) == is_light) ++end;
    runs.push_back({end - start, start, static_cast<uint8_t>(is_light ? 255 : 0)});
  }
  return runs;
}

std::vector<ColourRun> MergeShortRuns(std::span<const ColourRun> runs, uint8_t colour, int max_length) {
  if (runs.empty()) return {};
  std::vector<ColourRun> merged = {runs[0]};
  size_t i = 1;
  while (i + 1 < runs.size()) {
    if (runs[i].Colour == colour && runs[i].Length <= max_length) {
      merged.back().Length += runs[i].Length + runs[i + 1].Length;
      i += 2;
    } else {
      merged.push_back(runs[i++]);
    }
  }
  if (i < runs.size()) merged.push_back(runs[i]);
  return merged;
}

std::optional<RunPatternMatch> MatchPattern(std::span<const ColourRun> runs, size_t index,
                                            std::span<const uint8_t> pattern, int modules, float max_deviation,
                                            float min_score) {
  if (index > runs.size() || pattern.size() > runs.size() - index) {
    throw ArgumentOutOfRangeException("A pattern of " + std::to_string(pattern.size()) + " runs does not fit behind " +
                                      std::to_string(index) + " of " + std::to_string(runs.size()) + " runs.");
  }
  runs = runs.subspan(index, pattern.size());
  int length = 0;
  for (const ColourRun& run : runs) length += run.Length;

  float modules_per_pixel = static_cast<float>(modules) / length;
  float total_deviation = 0;
  for (size_t i = 0; i < pattern.size(); ++i) {
    float deviation = std::abs(pattern[i] - modules_per_pixel * runs[i].Length);
    if (deviation > max_deviation) return std::nullopt;
    total_deviation += deviation;
  }
  float score = (modules - total_deviation) / modules;
  if (score < min_score) return std::nullopt;
  return RunPatternMatch{score, runs.front().Start, runs.back().Start + runs.back().Length - 1, runs.front().Colour};
}

int FindNearMatch(std::span<const RunPatternMatch> matches, const RunPatternMatch& match, int tolerance) {
  auto is_near = [&](const RunPatternMatch& other) {
    return std::abs(other.Start - match.Start) <= tolerance && std::abs(other.End - match.End) <= tolerance;
  };
  auto found = std::find_if(matches.begin(), matches.end(), is_near);
  return found == matches.end() ? -1 : static_cast<int>(found - matches.begin());
}

}  // namespace tavix::StripSampler
