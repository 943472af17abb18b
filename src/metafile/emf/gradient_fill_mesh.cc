#include "metafile/emf/gradient_fill_mesh.h"

#include <algorithm>
#include <string>
#include <vector>

#include "base/exception.h"

namespace tavix {
namespace {

enum class GradientMode : uint32_t { Horizontal = 0, Vertical = 1, Triangles = 2 };

struct Vertex {
  PointF Point;
  DrawingColor Color;
};

// Channels have 16 bits; the record's own alpha means nothing.
Vertex ReadVertex(EmfRecordReader& reader) {
  PointF point = reader.ReadPointL();
  uint32_t argb = 0xFF;
  for (int channel = 0; channel < 3; ++channel) argb = argb << 8 | std::min(reader.Read<uint16_t>() / 255, 255);
  reader.Skip(2);
  return {point, {argb}};
}

// Turns the gradient of a rectangle by a quarter without moving the rectangle: left becomes top.
DrawingMatrix TurnInPlace(const RectangleF& rectangle) {
  DrawingMatrix matrix;
  matrix.Translate(-rectangle.X, -rectangle.Y, MatrixOrder::Append);
  matrix.Rotate(90, MatrixOrder::Append);
  matrix.Translate(rectangle.Height, 0, MatrixOrder::Append);
  matrix.Scale(rectangle.Width / rectangle.Height, rectangle.Height / rectangle.Width, MatrixOrder::Append);
  matrix.Translate(rectangle.X, rectangle.Y, MatrixOrder::Append);
  return matrix;
}

}  // namespace

std::shared_ptr<const GroupElement> ReadGradientFill(EmfRecordReader& reader, PlaybackContext& context) {
  constexpr uint64_t kBoundsSize = 16, kVertexSize = 16;
  reader.Skip(kBoundsSize);
  auto vertex_count = reader.Read<int32_t>();
  auto shape_count = reader.Read<uint32_t>();
  auto mode = static_cast<GradientMode>(reader.Read<uint32_t>());
  if (mode > GradientMode::Triangles) {
    throw InvalidOperationException("The metafile fills with the unknown kind of gradient " +
                                    std::to_string(static_cast<uint32_t>(mode)) + ".");
  }
  std::vector<Vertex> vertices = reader.ReadArray(vertex_count, kVertexSize, [&] { return ReadVertex(reader); });
  auto read_vertex = [&]() -> const Vertex& {
    auto index = reader.Read<uint32_t>();
    if (index >= vertices.size()) {
      throw IndexOutOfRangeException("A gradient of the metafile has no corner " + std::to_string(index) + ".");
    }
    return vertices[index];
  };

  auto group = std::make_shared<GroupElement>();
  auto add_rectangle = [&] {
    const Vertex& start = read_vertex();
    const Vertex& end = read_vertex();
    RectangleF rectangle = RectangleF::FromEdges(start.Point.X, start.Point.Y, end.Point.X, end.Point.Y);
    if (rectangle.Width == 0 || rectangle.Height == 0) return;
    auto element =
        std::make_shared<PathElement>(DrawingPath::FromRectangle(rectangle),
                                      std::make_shared<LinearGradientBrush>(rectangle, start.Color, end.Color));
    if (mode == GradientMode::Vertical) element->Transform = TurnInPlace(rectangle);
    group->Children.push_back(element);
  };
  auto add_triangle = [&] {
    const Vertex& center = read_vertex();
    const Vertex& second = read_vertex();
    const Vertex& third = read_vertex();
    const PointF corners[] = {center.Point, second.Point, third.Point};
    DrawingPath outline;
    outline.AddLines(corners);
    outline.CloseFigure();
    auto brush = std::make_shared<PathGradientBrush>();
    brush->Boundary = outline;
    brush->Center = center.Point;
    brush->CenterColor = center.Color;
    brush->SurroundColors = {center.Color, second.Color, third.Color};
    brush->WrapMode = WrapMode::Clamp;
    if (!brush->IsUsable()) return;
    auto element = std::make_shared<PathElement>(std::move(outline), brush);
    element->HasHardEdges = true;  // triangles are pieces of one area
    group->Children.push_back(std::move(element));
  };
  // Shapes that the record has no room for are left out. Triangles take a few bytes in the file and a bitmap each when
  // they are drawn.
  bool are_triangles = mode == GradientMode::Triangles;
  int64_t cost = are_triangles ? 20'000 : 1'000;
  uint64_t shape_size = sizeof(uint32_t) * (are_triangles ? 3 : 2);
  for (uint32_t i = 0; i < shape_count && reader.BytesLeft() >= shape_size; ++i) {
    context.RequireMemory(cost);
    if (are_triangles) {
      add_triangle();
    } else {
      add_rectangle();
    }
  }
  return group;
}

}  // namespace tavix
