#include "metafile/scene/text_element.h"

#include "graphics/text_shaper.h"
#include "metafile/scene/element_visitor.h"

namespace tavix {

void TextElement::Accept(ElementVisitor& visitor) const {
  visitor.VisitText(*this);
  if ((Font->Style() & FontStyle::Strikeout) == 0) return;

  const float thickness = Font->Size() / 20;
  const float scale = Font->Size() / static_cast<float>(Font->Face().UnitsPerEm);
  const float below = Font->Face().IsEastAsian ? 1.5f : 0.5f;
  const float y = Origin.Y - Font->Face().StrikeoutPosition * scale + below * thickness;
  const float width = static_cast<float>(MeasureAdvance(Text, TextFont(*Font, 1)));
  PathElement line(DrawingPath::FromLine({Origin.X, y}, {Origin.X + width, y}), nullptr,
                   std::make_shared<DrawingPen>(Color, thickness));
  line.Transform = Transform;
  line.Accept(visitor);
}

}  // namespace tavix
