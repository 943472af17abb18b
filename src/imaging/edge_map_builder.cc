#include "imaging/edge_map_builder.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <utility>

#include "base/exception.h"
#include "imaging/gray_image_ops.h"
#include "imaging/image_binarizer.h"
#include "imaging/local_range_map.h"
#include "imaging/window_sums.h"

namespace tavix {
namespace {

constexpr int kCell = OrientationMaps::kCellSize;
constexpr int kStrongEdge = 10;  // a response above it counts 255
constexpr int kRadius = 2;       // of the neighbourhoods of cells

// --- From pixels to cells

// A row between white pixels.
class PaddedRow {
 public:
  explicit PaddedRow(int width) : pixels_(width + 2, 255) {}

  void Fill(const uint8_t* row) {
    if (row != nullptr) {
      std::copy_n(row, pixels_.size() - 2, pixels_.begin() + 1);
    } else {
      std::fill(pixels_.begin(), pixels_.end(), 255);
    }
  }
  // Pixel -1 is the first.
  const uint8_t* FromLeft() const { return pixels_.data(); }

 private:
  std::vector<uint8_t> pixels_;
};

void DifferRow(uint8_t* __restrict differences, const uint8_t* __restrict a, const uint8_t* __restrict b, int count) {
  for (int x = 0; x < count; ++x) differences[x] = a[x] > b[x] ? a[x] - b[x] : b[x] - a[x];
}

// How much a row differs from the one below it, in three directions. Entry x belongs to column x - 1, or to the gap
// between that and column x.
struct RowDifferences {
  std::vector<uint8_t> Below;
  std::vector<uint8_t> BelowLeft;
  std::vector<uint8_t> BelowRight;

  explicit RowDifferences(int width) : Below(width + 2), BelowLeft(width + 1), BelowRight(width + 1) {}

  void Fill(const PaddedRow& upper, const PaddedRow& lower) {
    const uint8_t* a = upper.FromLeft();
    const uint8_t* b = lower.FromLeft();
    int gaps = static_cast<int>(BelowLeft.size());
    DifferRow(Below.data(), a, b, gaps + 1);
    DifferRow(BelowLeft.data(), a + 1, b, gaps);
    DifferRow(BelowRight.data(), a, b + 1, gaps);
  }
};

// Adds what a pixel's differences from two opposite neighbours have more than those at right angles to them, and the
// other way round; keeps the larger of the two sums.
void AddResponses(uint16_t* __restrict sums, uint16_t* __restrict cross_sums, uint16_t* __restrict largest,
                  const uint8_t* __restrict one, const uint8_t* __restrict opposite,
                  const uint8_t* __restrict cross_one, const uint8_t* __restrict cross_opposite, int width) {
  for (int x = 0; x < width; ++x) {
    int16_t response = one[x] + opposite[x];
    int16_t cross = cross_one[x] + cross_opposite[x];
    int16_t common = std::min(response, cross);
    sums[x] += response - common;
    cross_sums[x] += cross - common;
    largest[x] = std::max(response, cross);
  }
}

void AddStrength(uint16_t* __restrict sums, const uint16_t* __restrict largest,
                 const uint16_t* __restrict cross_largest, int width) {
  for (int x = 0; x < width; ++x) {
    int16_t response = std::max<int16_t>(largest[x], cross_largest[x]);
    sums[x] += response > kStrongEdge ? 255 : response;
  }
}

// Adds up the columns of each cell and clears them.
void StoreCells(std::vector<uint16_t>& column_sums, float* cells) {
  int width = static_cast<int>(column_sums.size());
  const uint16_t* sums = column_sums.data();
  int x = 0;
  for (; x + kCell <= width; x += kCell) *cells++ = std::accumulate(sums + x, sums + x + kCell, 0);
  if (x < width) *cells = std::accumulate(sums + x, sums + width, 0);
  std::fill(column_sums.begin(), column_sums.end(), 0);
}

// --- From cells to the orientation field

// A cell's four directions side by side.
using Directions = std::array<float, 4>;

float Sum(const Directions& values) { return values[0] + values[1] + values[2] + values[3]; }

// The means on either side of the cells of a row, in four directions. Beyond the edge the nearest cell stands in.
template <typename T>
class OppositeNeighbours {
 public:
  OppositeNeighbours(const Raster<T>& means, int y) : last_(means.Width - 1) {
    for (int down = -kReach; down <= kReach; ++down) {
      rows_[down + kReach] = means.Row(std::clamp(y + down, 0, means.Height - 1));
    }
  }

  // Calls visit(first, second) for each direction.
  template <typename Visit>
  void VisitAll(int x, Visit visit) const {
    constexpr int kDiagonal = kRadius + 1;
    const int far_left = std::max(x - kReach, 0);
    const int left = std::max(x - kDiagonal, 0);
    const int right = std::min(x + kDiagonal, last_);
    const int far_right = std::min(x + kReach, last_);
    visit(Row(0)[far_left], Row(0)[far_right]);
    visit(Row(-kDiagonal)[right], Row(kDiagonal)[left]);
    visit(Row(-kReach)[x], Row(kReach)[x]);
    visit(Row(-kDiagonal)[left], Row(kDiagonal)[right]);
  }

 private:
  static constexpr int kReach = 2 * kRadius;
  const T* Row(int down) const { return rows_[down + kReach]; }

  int last_;
  std::array<const T*, 2 * kReach + 1> rows_;
};

// The largest mean of a window and those of its two neighbours in one direction, as far as they are not much darker.
GrayImage DirectionalMaxMean(const GrayImage& image) {
  FloatImage means = ComputeWindowMeans(image, kRadius);
  GrayImage result(image.Width, image.Height, kUnfilled);
  for (int y = 0; y < image.Height; ++y) {
    const OppositeNeighbours<float> neighbours(means, y);
    for (int x = 0; x < image.Width; ++x) {
      float center = means.Row(y)[x];
      float best = center;
      neighbours.VisitAll(x, [&](float first, float second) {
        float sum = center;
        int count = 1;
        for (float mean : {first, second}) {
          if (mean > center * 0.5f) {
            sum += mean;
            ++count;
          }
        }
        best = std::max(best, sum / count);
      });
      result.Row(y)[x] = static_cast<uint8_t>(std::min(best, 255.0f));
    }
  }
  return result;
}

// 0 where the image varies too little to hold bars.
GrayImage BuildMask(const FloatImage& strength) {
  GrayImage mask = LocalRangeMap::StretchFloatToGray(strength, 1024, 0.03f);
  return ImageBinarizer::BinarizeLocalMean(GrayImageOps::BoxBlur(DirectionalMaxMean(mask), kRadius), 3);
}

// The window means of all four planes, after the masked cells have been cleared.
Raster<Directions> ComputeDirectionMeans(std::array<FloatImage, 4>& planes, const GrayImage& mask) {
  Raster<Directions> means(mask.Width, mask.Height, kUnfilled);
  for (int direction = 0; direction < 4; ++direction) {
    FloatImage& plane = planes[direction];
    for (size_t i = 0; i < mask.Pixels.size(); ++i) {
      if (mask.Pixels[i] == 0) plane.Pixels[i] = 0;
    }
    WindowMeans rows(plane, kRadius);
    for (int y = 0; y < means.Height; ++y) {
      const float* row = rows.NextRow();
      for (int x = 0; x < means.Width; ++x) means.Row(y)[x][direction] = row[x];
    }
  }
  return means;
}

struct Response {
  Directions Values{};  // less the smallest
  float Greatest = 0;
  float Common = 0;  // what was subtracted
};

// The clearest response of a cell's neighbourhood, together with similar ones on either side, in one of four
// directions.
Response FindBestResponse(const Directions& center, const OppositeNeighbours<Directions>& neighbours, int x) {
  float center_total = Sum(center);
  Response best;
  neighbours.VisitAll(x, [&](const Directions& first, const Directions& second) {
    Directions values = center;
    int count = 1;
    for (const Directions* neighbour : {&first, &second}) {
      // Without any response in the center, every neighbour that has one passes.
      if (Sum(*neighbour) / center_total >= 0.9f) {
        for (int i = 0; i < 4; ++i) values[i] += (*neighbour)[i];
        ++count;
      }
    }
    for (float& value : values) value /= count;
    float common = std::min(std::min(values[0], values[1]), std::min(values[2], values[3]));
    for (float& value : values) value -= common;
    float greatest = std::max(std::max(values[0], values[1]), std::max(values[2], values[3]));
    if (greatest > best.Greatest) best = {values, greatest, common};
  });
  return best;
}

// The strongest direction, and the stronger one beside it unless that is far weaker.
float GetScore(const Directions& values) {
  int strongest = std::max_element(values.begin(), values.end()) - values.begin();
  float beside = std::max(values[(strongest + 1) % 4], values[(strongest + 3) % 4]);
  return values[strongest] <= 3 * beside ? values[strongest] + beside : values[strongest];
}

// How far one direction outweighs all others together.
double GetDominance(const OrientationField& field) {
  double greatest = 0;
  double total = 0;
  for (const FloatImage& plane : field.Directions) {
    double sum = std::accumulate(plane.Pixels.begin(), plane.Pixels.end(), 0.0);
    greatest = std::max(greatest, sum);
    total += sum;
  }
  return greatest / (total - greatest + 1);
}

GrayImage BuildCandidates(const OrientationField& field) {
  // A small image full of parallel bars has no weak cells to leave out.
  if (field.Score.Pixels.size() < 40000 && GetDominance(field) > 5) {
    return GrayImage(field.Score.Width, field.Score.Height);
  }
  GrayImage score = GrayImageOps::BoxBlur(LocalRangeMap::StretchFloatToGray(field.Score, 1024, 0.15f), 2);
  GrayImage candidates = ImageBinarizer::BinarizeOtsu(score);
  for (uint8_t& cell : candidates.Pixels) cell = 255 - cell;
  return candidates;
}

}  // namespace

OrientationMaps EdgeMapBuilder::Build(const GrayImage& image) {
  int width = image.Width;
  int height = image.Height;
  OrientationMaps maps;
  FloatImage* planes[] = {&maps.Planes[0], &maps.Planes[1], &maps.Planes[2], &maps.Planes[3], &maps.Strength};
  for (FloatImage* plane : planes) {
    *plane = FloatImage((width + kCell - 1) / kCell, (height + kCell - 1) / kCell, kUnfilled);
  }

  PaddedRow row(width);
  PaddedRow next_row(width);
  RowDifferences above(width);
  RowDifferences below(width);
  std::vector<uint8_t> beside(width + 1);
  std::vector<uint16_t> largest_straight(width);
  std::vector<uint16_t> largest_diagonal(width);
  // For every column, the sums over a cell's rows so far: the four directions and the strength.
  std::array<std::vector<uint16_t>, 5> sums;
  sums.fill(std::vector<uint16_t>(width));
  if (height > 0) next_row.Fill(image.Row(0));
  below.Fill(row, next_row);
  for (int y = 0; y < height; ++y) {
    std::swap(row, next_row);
    next_row.Fill(y + 1 < height ? image.Row(y + 1) : nullptr);
    std::swap(above, below);
    below.Fill(row, next_row);
    DifferRow(beside.data(), row.FromLeft(), row.FromLeft() + 1, width + 1);

    AddResponses(sums[0].data(), sums[2].data(), largest_straight.data(), above.Below.data() + 1,
                 below.Below.data() + 1, beside.data(), beside.data() + 1, width);
    AddResponses(sums[1].data(), sums[3].data(), largest_diagonal.data(), above.BelowLeft.data() + 1,
                 below.BelowLeft.data(), above.BelowRight.data(), below.BelowRight.data() + 1, width);
    AddStrength(sums[4].data(), largest_straight.data(), largest_diagonal.data(), width);

    if (y % kCell == kCell - 1 || y == height - 1) {
      for (int i = 0; i < 5; ++i) StoreCells(sums[i], planes[i]->Row(y / kCell));
    }
  }
  return maps;
}

OrientationField EdgeMapBuilder::BuildOrientationField(OrientationMaps maps) {
  if (maps.Strength.IsEmpty()) throw IndexOutOfRangeException("Orientation maps without cells have no field.");
  GrayImage mask = BuildMask(maps.Strength);
  Raster<Directions> means = ComputeDirectionMeans(maps.Planes, mask);

  OrientationField field;
  for (FloatImage& plane : field.Directions) plane = FloatImage(mask.Width, mask.Height);
  field.Score = FloatImage(mask.Width, mask.Height);
  field.Isotropic = FloatImage(mask.Width, mask.Height);
  for (int y = 0; y < mask.Height; ++y) {
    const OppositeNeighbours<Directions> neighbours(means, y);
    for (int x = 0; x < mask.Width; ++x) {
      if (mask.Row(y)[x] == 0) continue;
      Response response = FindBestResponse(means.Row(y)[x], neighbours, x);
      for (int direction = 0; direction < 4; ++direction) {
        field.Directions[direction].Row(y)[x] = response.Values[direction];
      }
      field.Score.Row(y)[x] = GetScore(response.Values);
      field.Isotropic.Row(y)[x] = response.Common;
    }
  }
  field.Candidates = BuildCandidates(field);
  return field;
}

}  // namespace tavix
