#include "encoders/postal/postal_symbology.h"

#include <algorithm>

#include "base/saturate.h"
#include "encoders/common/unit_converter.h"

namespace tavix {
namespace {

// For modules and bars; no printer needs larger ones. Cut here, the heights keep their proportions.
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

  // The spaces are the wide elements of the pattern. As wide as the bars, in whole pixels, they may be too narrow.
  const float dpi = settings.Resolution.DpiX;
  const int min_pitch = SaturateRound(std::ceil(UnitConverter::ToPixels(sizes_.Unit, dpi, sizes_.Pitch.Min) - 0.01f));
  const int max_pitch = Saturate(UnitConverter::ToPixels(sizes_.Unit, dpi, sizes_.Pitch.Max) + 0.01f);
  const int pitch = std::max(std::min(2 * layout.ModuleWidth, max_pitch), min_pitch);
  layout.WideWidth = std::max(pitch - layout.ModuleWidth, 1);
}

std::string PostalSymbology::ToPattern(std::string_view bars) {
  std::string pattern;
  for (char bar : bars) pattern.append({bar == 'F' ? '1' : bar, '*'});
  pattern.pop_back();
  return pattern;
}

}  // namespace tavix
