#include "encoders/databar/databar_omni_directional_symbology.h"

#include <algorithm>
#include <cstdint>

#include "base/saturate.h"
#include "base/utf.h"
#include "encoders/common/text_pattern_helper.h"
#include "symbology/databar_groups.h"

namespace tavix {

std::string DatabarOmniDirectionalSymbology::Encode(const std::u16string& text) {
  const std::u16string digits = ValidateData(text);
  ShowNumber(digits);

  const int64_t number = std::stoll(Utf16ToUtf8(digits));
  const int left = static_cast<int>(number / kDatabarHalfValues);
  const int right = static_cast<int>(number % kDatabarHalfValues);
  const std::string left_outside = DatabarCharacterWidths(kDatabarOutside, left / kDatabarInsideValues);
  const std::string left_inside = DatabarCharacterWidths(kDatabarInside, left % kDatabarInsideValues);
  const std::string right_outside = DatabarCharacterWidths(kDatabarOutside, right / kDatabarInsideValues);
  const std::string right_inside = DatabarCharacterWidths(kDatabarInside, right % kDatabarInsideValues);
  const DatabarFinderPair finders = DatabarFinders(left_outside + left_inside + right_outside + right_inside);

  const std::string left_half = left_outside + std::string(finders.Left) + MirrorWidths(left_inside);
  const std::string right_half = right_outside + std::string(finders.Right) + MirrorWidths(right_inside);
  return TextPatternHelper::WidthsToModules("11" + left_half + MirrorWidths(right_half) + "11", /*bar_first=*/false);
}

void DatabarTruncatedSymbology::MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const {
  SymbologyRenderer::MeasureBars(settings, layout);
  layout.BarHeight = std::min(layout.BarHeight, Saturate(13 * settings.SquareHeight(layout.ModuleWidth)));
}

}  // namespace tavix
