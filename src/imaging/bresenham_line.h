#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <iterator>
#include <vector>

#include "base/point.h"

namespace tavix {

// The pixels of a straight line, both ends included, in order: for (Point point : BresenhamLine(from, to)) ...
// Nothing is stored, so that a loop may leave early, however long the line.
class BresenhamLine {
 public:
  BresenhamLine(Point from, Point to)
      : from_(from), step_x_(Sign(int64_t{to.X} - from.X)), step_y_(Sign(int64_t{to.Y} - from.Y)) {
    int64_t width = std::abs(int64_t{to.X} - from.X);
    int64_t height = std::abs(int64_t{to.Y} - from.Y);
    steep_ = width < height;
    major_ = steep_ ? height : width;
    minor_ = steep_ ? width : height;
  }

  int64_t Count() const { return major_ + 1; }

  std::vector<Point> ToVector() const {
    std::vector<Point> points;
    points.reserve(Count());
    for (Point point : *this) points.push_back(point);
    return points;
  }

  class Iterator {
   public:
    using value_type = Point;
    using difference_type = ptrdiff_t;
    using pointer = const Point*;
    using reference = Point;
    using iterator_category = std::input_iterator_tag;

    Point operator*() const { return point_; }
    Iterator& operator++() {
      bool aside = error_ > 0;
      error_ += 2 * (line_->minor_ - (aside ? line_->major_ : 0));
      if (aside || !line_->steep_) point_.X += line_->step_x_;
      if (aside || line_->steep_) point_.Y += line_->step_y_;
      ++index_;
      return *this;
    }
    Iterator operator++(int) {
      Iterator before = *this;
      ++*this;
      return before;
    }
    bool operator==(const Iterator& other) const { return index_ == other.index_; }

   private:
    friend class BresenhamLine;
    Iterator(const BresenhamLine* line, int64_t index)
        : line_(line), point_(line->from_), error_(2 * line->minor_ - line->major_), index_(index) {}

    const BresenhamLine* line_;
    Point point_;
    int64_t error_;  // above 0: the next pixel also moves aside
    int64_t index_;
  };

  Iterator begin() const { return Iterator(this, 0); }
  Iterator end() const { return Iterator(this, Count()); }

 private:
  static int32_t Sign(int64_t value) { return (value > 0) - (value < 0); }

  Point from_;
  int32_t step_x_;
  int32_t step_y_;
  bool steep_;
  int64_t major_;
  int64_t minor_;
};

}  // namespace tavix
