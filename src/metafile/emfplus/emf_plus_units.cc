#include "metafile/emfplus/emf_plus_units.h"

#include <string>

#include "base/exception.h"

namespace tavix {

double EmfPlusUnits::ToPixels(double length, EmfPlusUnit unit) const {
  switch (unit) {
    case EmfPlusUnit::World:
    case EmfPlusUnit::Display:
    case EmfPlusUnit::Pixel:
      return length;
    case EmfPlusUnit::Point:
      return length / 72 * DotsPerInch;
    case EmfPlusUnit::Inch:
      return length * DotsPerInch;
    case EmfPlusUnit::Document:
      return length / 300 * DotsPerInch;
    case EmfPlusUnit::Millimeter:
      return length * DotsPerInch / 25.4;
  }
  throw ArgumentOutOfRangeException("The metafile has lengths in the unknown unit " +
                                    std::to_string(static_cast<uint32_t>(unit)) + ".");
}

RectangleF EmfPlusUnits::ToPixels(const RectangleF& rectangle, EmfPlusUnit unit) const {
  auto convert = [&](float length) { return static_cast<float>(ToPixels(length, unit)); };
  return RectangleF::FromEdges(convert(rectangle.X), convert(rectangle.Y), convert(rectangle.Right()),
                               convert(rectangle.Bottom()));
}

}  // namespace tavix
