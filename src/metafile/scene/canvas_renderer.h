#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/size.h"
#include "canvas/canvas.h"
#include "graphics/text_font.h"
#include "metafile/scene/drawing_element.h"
#include "metafile/scene/element_visitor.h"

namespace tavix {

// Draws pictures onto a canvas, through the matrix and inside the clip that it has at the time. Shapes and texts have
// soft edges, clips and images hard ones: pictures that were cut into strips show no seams. An element that cannot be
// drawn is left out, the others come all the same. So are those for which no time is left: small files can ask for any
// number of shapes that each cover the whole canvas.
class CanvasRenderer : private ElementVisitor {
 public:
  // The canvas must outlive the renderer.
  explicit CanvasRenderer(canvas::Canvas& canvas) : canvas_(canvas) {}

  // One unit of the picture is one of the canvas.
  void Render(const DrawingElement& picture);
  // Draws a picture of the given size as large as the destination allows, from its upper left corner on.
  // Throws ArgumentException when a side is not positive.
  void RenderFitted(const DrawingElement& picture, SizeF size, const RectangleF& destination);

 private:
  // What a clip leaves of another one.
  struct ClipResult {
    std::shared_ptr<const DrawingPath> Path;
    DrawingMatrix Matrix;
    canvas::Region Outer;
    canvas::Region Inner;
  };

  struct State {
    DrawingMatrix Matrix;
    std::optional<canvas::Region> Clip;  // when the group has one of its own
  };

  void Clip(const std::shared_ptr<const DrawingPath>& path);

  void BeginGroup(const GroupElement& group) override;
  void EndGroup(const GroupElement& group) override;
  void VisitPath(const PathElement& element) override;
  void VisitText(const TextElement& element) override;
  void VisitImage(const ImageElement& element) override;

  // Throws InvalidOperationException when the picture has had all the time that it may take.
  void Spend(double pixels);
  void DrawPath(const canvas::Path& path, const canvas::Paint& paint);
  // Draws something that has a transform of its own.
  template <class Draw>
  void DrawTransformed(const DrawingMatrix& transform, Draw draw);
  const canvas::Paint& PaintOf(const std::shared_ptr<const DrawingBrush>& brush);
  const TextFont& FontOf(const std::shared_ptr<const ScaledFont>& font);

  canvas::Canvas& canvas_;
  std::vector<State> states_;  // before each group around the current element
  // How many more may be painted with one color, or in the same time with anything else.
  double pixels_left_ = 4e10;

  // Of the last element that had any: many have the same.
  ClipResult clip_;
  std::shared_ptr<const DrawingBrush> brush_;
  canvas::Paint brush_paint_;
  std::shared_ptr<const ScaledFont> font_;
  std::optional<TextFont> text_font_;
};

}  // namespace tavix
