/*
 * Builds scaled copies of pictures through ElementEditor, with brushes, pens, clips and fonts
 * passed through Once so that shared ones stay shared. Coordinates are multiplied by the factor,
 * while the transforms between them change only in their offsets. NormalizePicture measures a
 * picture with ElementMagnitudeStats, picks a factor below 1 where its numbers are too large, and
 * makes up for it in the transform of the new root.
 */
#include "metafile/scene/element_scaler.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/exception.h"
#include "metafile/scene/element_editor.h"
#include "metafile/scene/element_magnitude_stats.h"
#include "metafile/scene/pen_decorations.h"
#include "metafile/scene/text_element.h"

namespace tavix {

namespace {

class ElementScaler : public ElementEditor {
 public:
  ElementScaler(float factor, bool scales_fonts) : factor_(factor), scales_fonts_(scales_fonts) {}

 private:
  PointF Scale(PointF point) const { return {point.X * factor_, point.Y * factor_}; }
  RectangleF Scale(const RectangleF& area) const {
    return {area.X * factor_, area.Y * factor_, area.Width * factor_, area.Height * factor_};
  }
  DrawingPath Scale(DrawingPath path) const {
    path.Transform(DrawingMatrix(factor_, 0, 0, factor_, 0, 0));
    return path;
  }
  // Between coordinates that are scaled on both sides.
  DrawingMatrix Scale(const DrawingMatrix& matrix) const {
    // The factor cancels out in the linear part and remains in the offset. With M11 = 2, Dx = 10
    // and factor 0.5, x = 3 used to map to 16; now 1.5 maps to 2 * 1.5 + 5 = 8, which is half of
    // 16.
    return {matrix.M11(), matrix.M12(), matrix.M21(), matrix.M22(), matrix.Dx() * factor_, matrix.Dy() * factor_};
  }

  std::shared_ptr<const DrawingBrush> ScaleBrush(const std::shared_ptr<const DrawingBrush>& brush) {
    return Once(brush, [&](const DrawingBrush& original) -> std::shared_ptr<const DrawingBrush> {
      // The pixels of hatches and textures stay as they are: their transform alone makes them smaller.
      auto scale_pixels = [this](auto scaled) {
        // Append scales the result of the brush's own transform, so its offset shrinks along with
        // the rest: 2x + 5 becomes x + 2.5 for a factor of 0.5.
        scaled.Transform.Scale(factor_, factor_, MatrixOrder::Append);
        return std::make_shared<decltype(scaled)>(std::move(scaled));
      };
      if (const auto* hatch = dynamic_cast<const HatchBrush*>(&original)) return scale_pixels(*hatch);
      if (const auto* texture = dynamic_cast<const TextureBrush*>(&original)) return scale_pixels(*texture);
      if (const auto* linear = dynamic_cast<const LinearGradientBrush*>(&original)) {
        auto scaled = std::make_shared<LinearGradientBrush>(*linear);
        scaled->Rectangle = Scale(linear->Rectangle);
        scaled->Transform = Scale(linear->Transform);
        return scaled;
      }
      if (const auto* gradient = dynamic_cast<const PathGradientBrush*>(&original)) {
        auto scaled = std::make_shared<PathGradientBrush>(*gradient);
        scaled->Boundary = Scale(gradient->Boundary);
        scaled->Center = Scale(gradient->Center);
        scaled->Transform = Scale(gradient->Transform);
        return scaled;
      }
      // Other brushes, such as solid ones, are handed on as the same object.
      return brush;
    });
  }

  std::shared_ptr<const DrawingPen> ScalePen(const std::shared_ptr<const DrawingPen>& pen) {
    return Once(pen, [&](const DrawingPen& original) {
      auto scaled = std::make_shared<DrawingPen>(original);
      scaled->Width *= factor_;
      // Goes through Once as well, so a brush that both fills a shape and colours a pen has one
      // copy for both uses.
      scaled->Brush = ScaleBrush(original.Brush);
      return scaled;
    });
  }

  void EditGroup(GroupElement& group) override {
    group.Transform = Scale(group.Transform);
    // A null clip stays null, and groups with a common clip share the scaled one.
    group.Clip =
        Once(group.Clip, [this](const DrawingPath& clip) { return std::make_shared<DrawingPath>(Scale(clip)); });
  }

  Element EditPath(const PathElement& path) override {
    if (path.Pen && HasDecorations(*path.Pen)) return EditDecorated(path);
    auto scaled = std::make_shared<PathElement>(path);
    scaled->Path = Scale(path.Path);
    scaled->Brush = ScaleBrush(path.Brush);
    scaled->Pen = ScalePen(path.Pen);
    scaled->Transform = Scale(path.Transform);
    return scaled;
  }

  // Arrows have a least size, however thin their line is: they become shapes before they are scaled.
  Element EditDecorated(const PathElement& path) {
    auto parts = std::make_shared<GroupElement>();
    auto add = [&](PathElement part) {
      // Still the unscaled transform: EditPath scales it together with the part, and scaling it
      // here too would apply the factor to the offset twice. As parts go back through EditPath,
      // the recursion ends only if their pens have no decorations.
      part.Transform = path.Transform;
      parts->Children.push_back(EditPath(part));
    };
    // The area goes in first, because a shape is filled before it is stroked. Without its pen it
    // also takes the plain way through EditPath.
    if (path.Brush) {
      PathElement area = path;
      area.Pen = nullptr;
      add(std::move(area));
    }
    for (PathElement& part : DecorateLine(path.Path, *path.Pen)) add(std::move(part));
    return parts;
  }

  Element EditText(const TextElement& text) override {
    auto scaled = std::make_shared<TextElement>(text);
    // The outline belongs to the letters and keeps its width when they keep their size; origin,
    // LineWidth and transform are scaled either way.
    if (scales_fonts_) {
      scaled->Font = Once(text.Font, [this](const ScaledFont& font) {
        return std::make_shared<ScaledFont>(font.AtSize(font.Size() * factor_));
      });
      scaled->OutlineWidth *= factor_;
    }
    scaled->Origin = Scale(text.Origin);
    scaled->LineWidth *= factor_;
    scaled->Transform = Scale(text.Transform);
    return scaled;
  }

  Element EditImage(const ImageElement& image) override {
    return std::make_shared<ImageElement>(image.Image, Scale(image.Destination));
  }

  // Constant, because Once remembers results made with these settings; another factor needs
  // another ElementScaler.
  const float factor_;
  const bool scales_fonts_;
};

}  // namespace

std::shared_ptr<const GroupElement> ScalePicture(const std::shared_ptr<const GroupElement>& picture, float factor,
                                                 bool scales_fonts) {
  // Written as a negation so that NaN, for which each comparison is false, is refused too.
  if (!(factor > 0)) throw ArgumentException("A picture cannot be scaled by " + std::to_string(factor) + ".");
  return ElementScaler(factor, scales_fonts).Edit(picture);
}

std::shared_ptr<const GroupElement> NormalizePicture(const std::shared_ptr<const GroupElement>& picture,
                                                     float coordinate_limit) {
  constexpr float kLargestFontSize = 1296;
  const auto stats = ElementMagnitudeStats::Of(*picture);
  float factor = 1;
  // Aims at one below the limit, since reaching it already counts as too large. For 20000 and a
  // limit of 10000 the factor is 9999 / 20000 = 0.49995.
  if (stats.LargestCoordinate >= coordinate_limit) factor = (coordinate_limit - 1) / stats.LargestCoordinate;
  // The smaller factor wins, so both limits are met: a font of 2592 asks for 0.5, but 0.49995 from
  // the coordinates would stay.
  if (stats.LargestFontSize > kLargestFontSize) factor = std::min(factor, kLargestFontSize / stats.LargestFontSize);
  if (!(factor > 0 && factor < 1)) return picture;  // nor can infinite coordinates be made smaller

  // ScalePicture returns a constant picture, so the root is copied once more to change its
  // transform; its children stay shared with the scaled one.
  auto normalized = std::make_shared<GroupElement>(*ScalePicture(picture, factor));
  // Appended, so it acts last. With factor 0.5 an offset of 10 was scaled to 5 and is 10 again,
  // while the doubled linear part makes up for the halved coordinates inside.
  normalized->Transform.Scale(1 / factor, 1 / factor, MatrixOrder::Append);
  return normalized;
}

}  // namespace tavix
