#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "base/rectangle.h"
#include "canvas/bitmap.h"
#include "canvas/drawing_matrix.h"
#include "graphics/drawing_brush.h"
#include "graphics/drawing_path.h"
#include "graphics/drawing_pen.h"

namespace tavix {

class ElementVisitor;

// A picture is a tree of elements, drawn in the order of the children lists. Whoever builds a group may go on adding to
// it; to everybody else a tree is constant. So elements, pens, brushes and clips may be shared, and one element may
// stand in several places. No tree may contain itself.
class DrawingElement {
 public:
  virtual ~DrawingElement() = default;

  virtual void Accept(ElementVisitor& visitor) const = 0;
};

class GroupElement : public DrawingElement {
 public:
  void Accept(ElementVisitor& visitor) const override;

  DrawingMatrix Transform;                  // from the group's coordinates to those around it
  std::shared_ptr<const DrawingPath> Clip;  // in the group's coordinates; null or empty: no clip
  std::vector<std::shared_ptr<const DrawingElement>> Children;
};

// A shape: filled, then stroked.
class PathElement : public DrawingElement {
 public:
  PathElement(DrawingPath path, std::shared_ptr<const DrawingBrush> brush, std::shared_ptr<const DrawingPen> pen = {})
      : Path(std::move(path)), Brush(std::move(brush)), Pen(std::move(pen)) {}

  void Accept(ElementVisitor& visitor) const override;

  DrawingPath Path;
  std::shared_ptr<const DrawingBrush> Brush;  // null: not filled
  std::shared_ptr<const DrawingPen> Pen;      // null: not stroked
  DrawingMatrix Transform;                    // of path, brush and pen
  bool HasHardEdges = false;                  // of the filled area: for pieces of a whole, which would show a seam else
};

class ImageElement : public DrawingElement {
 public:
  ImageElement(std::shared_ptr<const canvas::Bitmap> image, const RectangleF& destination)
      : Image(std::move(image)), Destination(destination) {}

  void Accept(ElementVisitor& visitor) const override;

  std::shared_ptr<const canvas::Bitmap> Image;
  RectangleF Destination;
};

}  // namespace tavix
