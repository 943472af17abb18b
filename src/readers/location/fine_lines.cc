#include "readers/location/fine_lines.h"

#include <cstddef>
#include <utility>

#include "imaging/image_resizer.h"
#include "readers/location/group_lines.h"

namespace tavix {

void AddFineLines(const GrayImage& part, const Placement& placement, bool squares_pixels, SymbolLines& symbols,
                  SymbolLines::Lines& lines) {
  SearchPatience& patience = symbols.GetPatience(SymbolLines::Attempts::FineBars);
  if (patience.IsLost()) return;
  const size_t known = symbols.CountRead();
  GrayImage doubled = ImageResizer::DoubleSize(part);
  const double pixels = static_cast<double>(doubled.Pixels.size());
  AddGroupLines(std::move(doubled), {placement.Origin, placement.ScaleX / 2, placement.ScaleY / 2}, squares_pixels,
                symbols, lines);
  if (symbols.CountRead() == known) patience.Spend(pixels);
}

}  // namespace tavix
