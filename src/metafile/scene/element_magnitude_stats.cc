/*
 * Walks a picture as a visitor and gathers its counts and largest absolute numbers in one struct.
 * Numbers are taken as stored, without applying the transforms around them: a coordinate of 20000
 * inside a group that shrinks it by 0.005 still counts as 20000. An element that stands in several
 * places is visited, and counted, at each of them.
 */
#include "metafile/scene/element_magnitude_stats.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "metafile/scene/element_visitor.h"
#include "metafile/scene/text_element.h"

namespace tavix {

namespace {

class StatsCollector : public ElementVisitor {
 public:
  ElementMagnitudeStats Stats;

 private:
  static void Raise(float& largest, std::initializer_list<float> values) {
    // The order of the arguments matters: std::max returns the first one when a comparison with
    // NaN is false.
    for (float value : values) largest = std::max(largest, std::abs(value));  // NaN changes nothing
  }
  static void Raise(float& largest, const DrawingPath& path) {
    for (PointF point : path.Points()) Raise(largest, {point.X, point.Y});
  }
  void Take(std::initializer_list<float> values) { Raise(Stats.LargestCoordinate, values); }
  void Take(const DrawingMatrix& matrix) {
    Take({matrix.M11(), matrix.M12(), matrix.M21(), matrix.M22(), matrix.Dx(), matrix.Dy()});
  }
  void Take(const RectangleF& area) { Take({area.X, area.Y, area.Right(), area.Bottom()}); }

  // Brushes other than the two gradients add nothing, and neither does null, for which both casts
  // give null.
  void TakeBrush(const DrawingBrush* brush) {
    if (const auto* linear = dynamic_cast<const LinearGradientBrush*>(brush)) {
      Take(linear->Rectangle);
    } else if (const auto* gradient = dynamic_cast<const PathGradientBrush*>(brush)) {
      Take({gradient->Center.X, gradient->Center.Y});
      Raise(Stats.LargestCoordinate, gradient->Boundary);
    }
  }

  void BeginGroup(const GroupElement& group) override {
    ++Stats.ElementCount;
    if (group.Clip) Raise(Stats.LargestClipCoordinate, *group.Clip);
    Take(group.Transform);
  }

  void VisitPath(const PathElement& path) override {
    using Verb = canvas::Path::Verb;
    ++Stats.ElementCount;
    ++Stats.PathCount;
    // Close as the start value makes a leading Line open a run. Move, Line, Line, Line, Close adds
    // 2, one for the figure and one for the run of three lines; Line, Cubic, Line would add 3.
    Verb last = Verb::Close;
    for (Verb verb : path.Path.Verbs()) {
      if (verb == Verb::Move || verb == Verb::Cubic || (verb == Verb::Line && last != Verb::Line)) ++Stats.ElementCount;
      last = verb;
    }
    Raise(Stats.LargestCoordinate, path.Path);
    TakeBrush(path.Brush.get());
    if (path.Pen) Take({path.Pen->Width});
    Take(path.Transform);
  }

  void VisitText(const TextElement& text) override {
    ++Stats.ElementCount;
    Raise(Stats.LargestFontSize, {text.Font->Size()});
    Take({text.Origin.X, text.Origin.Y, text.Origin.X + text.GetWidth()});
    Take(text.Transform);
  }

  void VisitImage(const ImageElement& image) override {
    ++Stats.ElementCount;
    ++Stats.ImageCount;
    Take(image.Destination);
  }
};

}  // namespace

ElementMagnitudeStats ElementMagnitudeStats::Of(const DrawingElement& picture) {
  StatsCollector collector;
  picture.Accept(collector);
  return collector.Stats;
}

}  // namespace tavix
