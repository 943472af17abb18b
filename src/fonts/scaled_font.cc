#include "fonts/scaled_font.h"

#include <algorithm>
#include <utility>

#include "base/exception.h"

namespace tavix {

namespace {

// Ideographs fill the em square: what a face's lines have more than that is split between above and below, and the
// lines are set at least 0.3 em apart.
FontLineMetrics AdjustForEastAsian(const FontLineMetrics& metrics, int32_t units_per_em) {
  const int32_t total = metrics.Ascent + metrics.Descent;
  const int32_t excess = total - units_per_em;
  const int32_t ascent = metrics.Ascent + excess / 2;
  const int32_t descent = metrics.Descent + excess - excess / 2;
  const int32_t gap = std::max(0, static_cast<int32_t>(total * 0.3) - excess);
  return {ascent, descent > gap ? descent : 2 * descent, ascent + descent + gap};
}

std::shared_ptr<const FontFace> Required(std::shared_ptr<const FontFace> face) {
  if (!face) throw ArgumentNullException("A font needs a face.");
  return face;
}

}  // namespace

ScaledLineMetrics::ScaledLineMetrics(const FontFaceInfo& face, float size, bool adjust_east_asian) {
  const FontLineMetrics metrics =
      adjust_east_asian && face.IsEastAsian ? AdjustForEastAsian(face.Metrics, face.UnitsPerEm) : face.Metrics;
  const float scale = size / static_cast<float>(face.UnitsPerEm);
  Ascent = metrics.Ascent * scale;
  Descent = metrics.Descent * scale;
  LineSpacing = metrics.LineSpacing * scale;
}

ScaledFont::ScaledFont(float size, int32_t style, std::shared_ptr<const FontFace> face, bool adjust_east_asian,
                       float stretch)
    : size_(size),
      style_(style),
      face_(Required(std::move(face))),
      adjusts_east_asian_(adjust_east_asian),
      stretch_(stretch),
      line_metrics_(*face_, size, adjust_east_asian) {}

float ScaledFont::GetExtraAdvance() const {
  constexpr float kShareOfSize = 0.004f;
  return NeedsEmboldening(*face_, style_) ? kShareOfSize * size_ : 0;
}

bool NeedsEmboldening(const FontFaceInfo& face, int32_t style) {
  return (style & FontStyle::Bold) != 0 && (face.Style & FontStyle::Bold) == 0 && !face.IsHeavy;
}

}  // namespace tavix
