#pragma once

#include <cstdint>

namespace tavix {

// Covers the points from (X, Y) up to, but not including, (Right, Bottom). Sides may be negative.
struct Rectangle {
  int32_t X = 0;
  int32_t Y = 0;
  int32_t Width = 0;
  int32_t Height = 0;

  // Sums wrap like the machine's integers.
  int32_t Right() const { return static_cast<int32_t>(static_cast<uint32_t>(X) + static_cast<uint32_t>(Width)); }
  int32_t Bottom() const { return static_cast<int32_t>(static_cast<uint32_t>(Y) + static_cast<uint32_t>(Height)); }

  friend bool operator==(const Rectangle&, const Rectangle&) = default;
};

struct RectangleF {
  float X = 0;
  float Y = 0;
  float Width = 0;
  float Height = 0;

  float Right() const { return X + Width; }
  float Bottom() const { return Y + Height; }

  friend bool operator==(const RectangleF&, const RectangleF&) = default;
};

}  // namespace tavix
