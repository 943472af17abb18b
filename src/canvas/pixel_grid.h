#pragma once

namespace tavix::canvas {

// Which pixels a shape with hard edges covers: those whose centre it covers. Fills, clips, lines and images all ask
// here and therefore meet without gap or overlap.
//
// The centre of pixel k is taken a little before k + 0.5. Edges often lie at a half, where centred symbols begin, and
// are sums of floats, which miss the half by a hair to either side: all of them then count as the half itself.
inline constexpr double kPixelCenter = 0.5 - 1.0 / 1024;

// The first pixel behind an edge. This is called for every bar and so has neither calls nor branches: what is clamped
// to far beyond every bitmap, and moved above 0, may be cut by a cast.
inline int ToPixelEdge(double edge) {
  constexpr int kFar = 1 << 30;
  edge += kFar + 1 - kPixelCenter;
  edge = edge > 0 ? edge : 0;  // NaN too
  edge = edge < 2.0 * kFar - 1 ? edge : 2.0 * kFar - 1;
  return static_cast<int>(edge) - kFar;
}

}  // namespace tavix::canvas
