#pragma once

#include <cstdint>
#include <vector>

#include "base/rectangle.h"
#include "imaging/gray_image.h"

namespace tavix {

// Neighbouring pixels of value 0 in one row.
struct DarkRun {
  int32_t Y;
  int32_t Start;
  int32_t End;        // the first pixel behind the run
  int32_t Component;  // the index of the component it belongs to
};

struct DarkComponent {
  int32_t PixelCount = 0;
  int32_t Left = INT32_MAX;
  int32_t Top = INT32_MAX;
  int32_t Right = 0;  // one beyond the last column and row
  int32_t Bottom = 0;

  Rectangle GetBounds() const { return {Left, Top, Right - Left, Bottom - Top}; }
};

// The connected regions of pixels of value 0, where corners connect too. Much faster than growing each region pixel by
// pixel: only runs are looked at.
struct DarkComponents {
  using RunList = std::vector<DarkRun, UnfilledAllocator<DarkRun>>;

  RunList Runs;                           // from the top, each row from the left
  std::vector<DarkComponent> Components;  // in the order of their first runs

  explicit DarkComponents(const GrayImage& image);
};

}  // namespace tavix
