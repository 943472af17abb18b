#include "encoders/postal/postal_symbology.h"

#include <algorithm>

#include "base/saturate.h"
#include "encoders/common/unit_converter.h"

namespace tavix {
namespace {

// No layout has larger modules or higher bars. Cut here, the heights keep their proportions.
constexpr int kMaxPixels = 999;

}  // namespace

PostalSymbology::PostalSymbology(GeneratorContext context, const PostalSizes& sizes)
    : SymbologyRenderer(std::move(context)), sizes_(sizes) {}

float PostalSymbology::FitPixels(GraphicsUnit unit, float value, const PostalLength& length, float dpi) const {
  const auto convert = sizes_.Unit == GraphicsUnit::Inch ? UnitConverter::ToInches : UnitConverter::ToMillimeters;
  const float wanted = convert(unit, dpi, value);
  const bool is_taken = wanted >= length.Min && wanted <= length.Max;
  return UnitConverter::ToPixels(sizes_.Unit, dpi, is_taken ? wanted : length.Usual);
}

int PostalSymbology::GetModuleWidth(const GeneratorContext& settings) const {
  const float pixels = FitPixels(settings.Unit, settings.X, sizes_.Module, settings.Resolution.DpiX);
  return std::clamp(SaturateRound(pixels), 1, kMaxPixels);
}

void PostalSymbology::MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const {
  const float pixels = FitPixels(settings.Unit, settings.BarHeight, sizes_.FullBar, settings.Resolution.DpiY);
  // Heights in inches are cut to whole pixels, those in millimeters rounded.
  const int height = sizes_.Unit == GraphicsUnit::Inch ? Saturate(pixels) : SaturateRound(pixels);
  layout.BarHeight = std::min(height, kMaxPixels);
  layout.BarOffset = layout.BarHeight - SaturateRound(sizes_.HalfBar * static_cast<float>(layout.BarHeight));
}

std::string PostalSymbology::ToPattern(std::string_view bars) {
  std::string pattern;
  for (char bar : bars) pattern.append({bar == 'F' ? '1' : bar, '0'});
  pattern.pop_back();
  return pattern;
}

}  // namespace tavix
