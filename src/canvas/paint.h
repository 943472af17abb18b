#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "canvas/pattern.h"

namespace tavix::canvas {

// How a shape is drawn: filled, or stroked by a pen along its outline.
struct Paint {
  enum class Style : uint8_t { Fill, Stroke };
  enum class Cap : uint8_t { Butt, Square, Round };
  enum class Join : uint8_t { Miter, Bevel, Round };

  // Null for a single color.
  std::shared_ptr<const canvas::Pattern> Pattern;
  uint32_t Color = 0xFF000000;  // straight 0xAARRGGBB
  bool IsAntiAliased = false;
  // Filled several times as fast, with edges that are right against the background but not where two shapes meet.
  bool IsText = false;

  Paint::Style Style = Style::Fill;
  float StrokeWidth = 0;  // 0 draws one pixel under every matrix
  Paint::Cap StrokeCap = Cap::Butt;
  Paint::Join StrokeJoin = Join::Miter;
  float MiterLimit = 4;  // miter length / width, beyond it the join is beveled
  // Lengths of dash, gap, dash ... along the path.
  std::vector<float> Dashes;
  float DashPhase = 0;

  // The length after which the dashes repeat. 0 for a solid line: also with an odd count, a negative length or a sum
  // of 0.
  double DashPeriod() const;
};

}  // namespace tavix::canvas
