#include "symbology/qr_layout.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "symbology/qr_tables.h"

namespace tavix {
namespace {

// Marks the modules that carry no codewords.
class FunctionModules {
 public:
  explicit FunctionModules(int side) : side_(side), is_function_(static_cast<size_t>(side) * side, 0) {}

  void Mark(int x, int y, int width, int height) {
    for (int row = y; row < y + height; ++row) {
      for (int column = x; column < x + width; ++column) is_function_[row * side_ + column] = 1;
    }
  }

  // The other modules: in columns two wide, from the right, upwards and downwards in turn, the right module of each row
  // first. `timing_column` belongs to no pair.
  std::vector<Point> WalkDataModules(int timing_column) const {
    std::vector<Point> modules;
    modules.reserve(is_function_.size());
    bool upwards = true;
    for (int right = side_ - 1; right > 0; right -= 2) {
      if (right == timing_column) --right;
      for (int i = 0; i < side_; ++i) {
        const int y = upwards ? side_ - 1 - i : i;
        for (int x : {right, right - 1}) {
          if (!is_function_[y * side_ + x]) modules.push_back({x, y});
        }
      }
      upwards = !upwards;
    }
    return modules;
  }

 private:
  int side_;
  std::vector<uint8_t> is_function_;
};

// From the module `first` on, `count` modules in steps of `step`.
void Append(Point*& place, Point first, Point step, int count) {
  for (int i = 0; i < count; ++i) *place++ = {first.X + i * step.X, first.Y + i * step.Y};
}

constexpr Point kRight = {1, 0};
constexpr Point kUp = {0, -1};

}  // namespace

std::vector<Point> QrDataModules(int version) {
  const int side = QrSide(version);
  FunctionModules function(side);
  // Finders with separators and format words.
  function.Mark(0, 0, 9, 9);
  function.Mark(side - 8, 0, 8, 9);
  function.Mark(0, side - 8, 9, 8);
  // Timing patterns.
  function.Mark(6, 0, 1, side);
  function.Mark(0, 6, side, 1);
  for (Point center : QrAlignmentPatterns(version)) function.Mark(center.X - 2, center.Y - 2, 5, 5);
  if (version >= kQrFirstVersionWithWord) {
    function.Mark(side - 11, 0, 3, 6);
    function.Mark(0, side - 11, 6, 3);
  }
  return function.WalkDataModules(6);
}

std::vector<Point> MicroQrDataModules(int version) {
  const int side = MicroQrSide(version);
  FunctionModules function(side);
  function.Mark(0, 0, 9, 9);
  function.Mark(0, 0, side, 1);
  function.Mark(0, 0, 1, side);
  return function.WalkDataModules(0);
}

std::array<Point, 15> QrFormatModulesAtTopLeft() {
  std::array<Point, 15> modules;
  Point* place = modules.data();
  Append(place, {0, 8}, kRight, 6);
  Append(place, {7, 8}, kRight, 2);
  Append(place, {8, 7}, kUp, 1);
  Append(place, {8, 5}, kUp, 6);
  return modules;
}

std::array<Point, 15> QrFormatModulesAtOtherFinders(int side) {
  std::array<Point, 15> modules;
  Point* place = modules.data();
  Append(place, {8, side - 1}, kUp, 7);
  Append(place, {side - 8, 8}, kRight, 8);
  return modules;
}

std::array<Point, 18> QrVersionModulesAtTopRight(int side) {
  std::array<Point, 18> modules;
  for (int i = 0; i < 18; ++i) modules[i] = {side - 9 - i % 3, 5 - i / 3};
  return modules;
}

std::array<Point, 18> QrVersionModulesAtBottomLeft(int side) {
  std::array<Point, 18> modules = QrVersionModulesAtTopRight(side);
  for (Point& module : modules) module = {module.Y, module.X};
  return modules;
}

std::array<Point, 15> MicroQrFormatModules() {
  std::array<Point, 15> modules;
  Point* place = modules.data();
  Append(place, {1, 8}, kRight, 8);
  Append(place, {8, 7}, kUp, 7);
  return modules;
}

std::vector<Point> QrDarkPatternModules(int version) {
  const int side = QrSide(version);
  std::vector<Point> modules;
  // A dark core and a dark border with a light ring between them.
  auto add_target = [&](Point center, int radius) {
    for (int y = -radius; y <= radius; ++y) {
      for (int x = -radius; x <= radius; ++x) {
        if (std::max(std::abs(x), std::abs(y)) != radius - 1) modules.push_back({center.X + x, center.Y + y});
      }
    }
  };
  for (Point center : {Point{3, 3}, Point{side - 4, 3}, Point{3, side - 4}}) add_target(center, 3);
  for (Point center : QrAlignmentPatterns(version)) add_target(center, 2);
  for (int i = 8; i < side - 8; i += 2) {
    modules.push_back({i, 6});
    modules.push_back({6, i});
  }
  modules.push_back({8, side - 8});
  if (version >= kQrFirstVersionWithWord) {
    const uint32_t word = kQrVersionWords[version - kQrFirstVersionWithWord];
    const std::array<Point, 18> places[] = {QrVersionModulesAtTopRight(side), QrVersionModulesAtBottomLeft(side)};
    for (int i = 0; i < 18; ++i) {
      if (word >> (17 - i) & 1) modules.insert(modules.end(), {places[0][i], places[1][i]});
    }
  }
  return modules;
}

std::vector<Point> QrAlignmentPatterns(int version) {
  if (version < 2) return {};
  // A square grid from 6 to side - 7 in even steps; what does not divide evenly is left to the first step.
  const int count = version / 7 + 2;
  const int last = QrSide(version) - 7;
  const int step = version == 32 ? 26 : (4 * version + 2 * count + 1) / (2 * count - 2) * 2;
  auto coordinate = [&](int i) { return i == 0 ? 6 : last - (count - 1 - i) * step; };

  std::vector<Point> centers;
  for (int row = 0; row < count; ++row) {
    for (int column = 0; column < count; ++column) {
      const bool on_finder = (row == 0 && (column == 0 || column == count - 1)) || (row == count - 1 && column == 0);
      if (!on_finder) centers.push_back({coordinate(column), coordinate(row)});
    }
  }
  return centers;
}

}  // namespace tavix
