#include "metafile/scene/canvas_renderer.h"

#include <algorithm>
#include <cmath>

#include "base/exception.h"
#include "graphics/brush_paint_factory.h"
#include "graphics/pen_paint_factory.h"
#include "graphics/text_shaper.h"
#include "metafile/scene/pen_decorations.h"
#include "metafile/scene/text_element.h"

namespace tavix {

namespace {

// The paint of a pen whose lines go through a matrix: one that would be thinner than a pixel is one pixel wide, and its
// dashes are as long as those of such a pen.
canvas::Paint MakeStrokePaint(const DrawingPen& pen, const DrawingMatrix& matrix) {
  canvas::Paint paint = PenPaintFactory::CreateStrokePaint(pen, 1);
  const float pixel = 1 / std::sqrt(static_cast<float>(std::abs(matrix.GetDeterminant())));
  paint.StrokeWidth = pen.Width < pixel ? 0 : pen.Width;
  const float stretch = std::max(pen.Width, pixel) / std::max(pen.Width, 1.0f);
  for (float& dash : paint.Dashes) dash *= stretch;
  paint.DashPhase *= stretch;
  return paint;
}

// About how many pixels a shape touches: those of its box, or those along its outline.
double EstimatePixels(const canvas::Path& path, const canvas::Paint& paint, const canvas::Canvas& canvas) {
  const Rectangle& clip = canvas.GetClip().GetBounds();
  const DrawingMatrix& matrix = canvas.GetMatrix();
  if (paint.Style == canvas::Paint::Style::Fill) {
    const RectangleF bounds = path.GetBounds();
    const double width = std::abs(bounds.Width * matrix.M11()) + std::abs(bounds.Height * matrix.M21());
    const double height = std::abs(bounds.Width * matrix.M12()) + std::abs(bounds.Height * matrix.M22());
    return std::min<double>(width, clip.Width) * std::min<double>(height, clip.Height);
  }
  const double scale = std::sqrt(std::abs(matrix.GetDeterminant()));
  const double longest = double(clip.Width) + clip.Height;
  double length = 0;
  for (size_t i = 1; i < path.Points().size(); ++i) {
    const PointF from = path.Points()[i - 1];
    const PointF to = path.Points()[i];
    length += std::min((std::abs(to.X - from.X) + std::abs(to.Y - from.Y)) * scale, longest);
  }
  return length * std::min(paint.StrokeWidth * scale + 1, longest);
}

// How many pixels could be painted with one color in place of one with this paint.
double EstimateEffort(const canvas::Paint& paint, const DrawingMatrix& matrix) {
  if (!paint.Pattern) return 1;
  if (!paint.Pattern->IsSmooth) return 32;
  // Where an image becomes smaller, several of its pixels are mixed for each.
  const double mixed = 1 / std::abs(matrix.GetDeterminant() * paint.Pattern->Matrix.GetDeterminant());
  return std::max(128.0, 32 * mixed);
}

// How many pixels could be painted while the paint of a brush is made.
double EstimatePreparation(const DrawingBrush& brush) {
  if (const auto* texture = dynamic_cast<const TextureBrush*>(&brush)) {
    return 2.0 * texture->Image->Width() * texture->Image->Height();
  }
  const auto* gradient = dynamic_cast<const PathGradientBrush*>(&brush);
  return gradient ? 1e5 + 1e4 * static_cast<double>(gradient->Boundary.Points().size()) : 0;
}

}  // namespace

void CanvasRenderer::Render(const DrawingElement& picture) { picture.Accept(*this); }

void CanvasRenderer::RenderFitted(const DrawingElement& picture, SizeF size, const RectangleF& destination) {
  if (!(size.Width > 0 && size.Height > 0 && destination.Width > 0 && destination.Height > 0)) {
    throw ArgumentException("A picture without an area cannot be fitted.");
  }
  const float scale = std::min(destination.Width / size.Width, destination.Height / size.Height);
  DrawTransformed(DrawingMatrix(scale, 0, 0, scale, destination.X, destination.Y), [&] { Render(picture); });
}

void CanvasRenderer::Spend(double pixels) {
  if (!(pixels <= pixels_left_)) throw InvalidOperationException("The picture takes too long to draw.");
  pixels_left_ -= pixels;
}

void CanvasRenderer::DrawPath(const canvas::Path& path, const canvas::Paint& paint) {
  constexpr double kPixelsPerPoint = 1000;  // a corner of an outline takes as long, seen or not
  Spend(EstimatePixels(path, paint, canvas_) * EstimateEffort(paint, canvas_.GetMatrix()) +
        kPixelsPerPoint * static_cast<double>(path.Points().size()));
  canvas_.DrawPath(path, paint);
}

template <class Draw>
void CanvasRenderer::DrawTransformed(const DrawingMatrix& transform, Draw draw) {
  const DrawingMatrix outer = canvas_.GetMatrix();
  DrawingMatrix inner = outer;
  inner.Multiply(transform);
  canvas_.SetMatrix(inner);
  try {
    draw();
  } catch (const Exception&) {
    // Nothing can be drawn with that brush or pen, or there is no time for it.
  }
  canvas_.SetMatrix(outer);
}

const canvas::Paint& CanvasRenderer::PaintOf(const std::shared_ptr<const DrawingBrush>& brush) {
  if (brush != brush_) {
    brush_ = nullptr;
    Spend(EstimatePreparation(*brush));
    brush_paint_ = BrushPaintFactory::Create(*brush);
    brush_ = brush;
  }
  return brush_paint_;
}

const TextFont& CanvasRenderer::FontOf(const std::shared_ptr<const ScaledFont>& font) {
  if (font != font_) {
    text_font_.emplace(*font, 1);
    font_ = font;
  }
  return *text_font_;
}

void CanvasRenderer::Clip(const std::shared_ptr<const DrawingPath>& path) {
  if (clip_.Path == path && clip_.Matrix == canvas_.GetMatrix() && clip_.Outer == canvas_.GetClip()) {
    canvas_.ClipRegion(clip_.Inner, canvas::CombineMode::Replace);
    return;
  }
  clip_ = {path, canvas_.GetMatrix(), canvas_.GetClip(), {}};
  canvas_.ClipPath(*path, canvas::CombineMode::Intersect);
  clip_.Inner = canvas_.GetClip();
}

void CanvasRenderer::BeginGroup(const GroupElement& group) {
  State& state = states_.emplace_back();
  state.Matrix = canvas_.GetMatrix();
  DrawingMatrix inner = state.Matrix;
  inner.Multiply(group.Transform);
  canvas_.SetMatrix(inner);
  if (group.Clip && !group.Clip->IsEmpty()) {
    state.Clip = canvas_.GetClip();
    Clip(group.Clip);
  }
}

void CanvasRenderer::EndGroup(const GroupElement&) {
  const State& state = states_.back();
  canvas_.SetMatrix(state.Matrix);
  if (state.Clip) canvas_.ClipRegion(*state.Clip, canvas::CombineMode::Replace);
  states_.pop_back();
}

void CanvasRenderer::VisitPath(const PathElement& element) {
  if (element.Brush) {
    DrawTransformed(element.Transform, [&] {
      canvas::Paint paint = PaintOf(element.Brush);
      paint.IsAntiAliased = !element.HasHardEdges;
      DrawPath(element.Path, paint);
    });
  }
  if (element.Pen && HasDecorations(*element.Pen)) {
    for (PathElement& part : DecorateLine(element.Path, *element.Pen)) {
      part.Transform = element.Transform;
      VisitPath(part);
    }
  } else if (element.Pen) {
    DrawTransformed(element.Transform,
                    [&] { DrawPath(element.Path, MakeStrokePaint(*element.Pen, canvas_.GetMatrix())); });
  }
}

void CanvasRenderer::VisitText(const TextElement& element) {
  const TextFont& font = FontOf(element.Font);
  canvas::Path path;
  double x = 0;
  ForEachGlyph(element.Text, font, [&](const TextGlyph& glyph) {
    glyph.AppendTo(path, x, 0);
    x += glyph.Advance;
  });

  DrawingMatrix transform = element.Transform;
  transform.Translate(element.Origin.X, element.Origin.Y);
  const bool is_slanted = (element.Font->Style() & ~element.Font->Face().Style & FontStyle::Italic) != 0;
  if (is_slanted) transform.Multiply(DrawingMatrix(1, 0, -0.34906584f, 1, 0, 0));
  DrawTransformed(transform, [&] {
    canvas::Paint paint;
    paint.IsAntiAliased = true;
    paint.IsText = true;
    if (element.Color != DrawingColor::Empty) {
      paint.Color = element.Color.Argb;
      DrawPath(path, paint);
    }
    if (element.OutlineColor != DrawingColor::Empty) {
      paint.Color = element.OutlineColor.Argb;
      paint.Style = canvas::Paint::Style::Stroke;
      paint.StrokeWidth = 1;
      DrawPath(path, paint);
    }
  });
}

void CanvasRenderer::VisitImage(const ImageElement& element) {
  const RectangleF area{0, 0, static_cast<float>(element.Image->Width()), static_cast<float>(element.Image->Height())};
  DrawTransformed(DrawingMatrix::FromRectToRect(area, element.Destination), [&] {
    if (std::max(area.Width, area.Height) > canvas::Pattern::kMaxImageSide) Spend(2.0 * area.Width * area.Height);
    canvas::Pattern pattern = canvas::Pattern::FromImage(element.Image, canvas::Extend::Clamp, {});
    pattern.IsSmooth = true;
    canvas::Paint paint;
    paint.Pattern = std::make_shared<canvas::Pattern>(std::move(pattern));
    DrawPath(DrawingPath::FromRectangle(area), paint);
  });
}

}  // namespace tavix
