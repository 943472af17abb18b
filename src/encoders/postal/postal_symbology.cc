#include "encoders/postal/postal_symbology.h"

#include <algorithm>
#include <cmath>

#include "base/saturate.h"

namespace tavix {
namespace {

// The wanted length in whole pixels, or the usual one when the post does not take it.
int FitPixels(float wanted, const PostalLength& length, float dpi) {
  constexpr float kRoundingError = 0.01f;
  const float pixels_per_millimeter = dpi / 25.4f;
  const int min = Saturate(std::ceil(length.Min * pixels_per_millimeter - kRoundingError));
  const int max = Saturate(std::floor(length.Max * pixels_per_millimeter + kRoundingError));
  int pixels = SaturateRound(wanted);
  if (pixels < min || pixels > max) pixels = SaturateRound(length.Usual * pixels_per_millimeter);
  // At a low resolution no whole number may lie between the limits.
  return std::clamp(std::min(std::max(pixels, min), max), 1, 999);
}

}  // namespace

PostalSymbology::PostalSymbology(GeneratorContext context, const PostalSizes& sizes)
    : SymbologyRenderer(std::move(context)), sizes_(sizes) {}

void PostalSymbology::ComputeModuleWidth() {
  Layout().ModuleWidth = FitPixels(PixelsX(Context().X), sizes_.Module, Context().Resolution.DpiX);
}

void PostalSymbology::ComputeBarHeight() {
  LayoutRecord& layout = Layout();
  layout.BarHeight = FitPixels(PixelsY(Context().BarHeight), sizes_.FullBar, Context().Resolution.DpiY);
  layout.BarOffset = SaturateRound(sizes_.Cut * static_cast<float>(layout.BarHeight));
}

std::string PostalSymbology::ToPattern(std::string_view bars) {
  std::string pattern;
  for (char bar : bars) pattern.append({bar == 'F' ? '1' : bar, '0'});
  pattern.pop_back();
  return pattern;
}

}  // namespace tavix
