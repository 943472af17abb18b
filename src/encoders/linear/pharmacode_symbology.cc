#include "encoders/linear/pharmacode_symbology.h"

#include <algorithm>

#include "base/saturate.h"
#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "encoders/common/unit_converter.h"

namespace tavix {
namespace {

constexpr int kMinValue = 3;
constexpr int kMaxValue = 131070;

// The number without the white space and the sign that may stand around it; empty when there is none.
std::u16string_view FindNumber(std::u16string_view text) {
  constexpr std::u16string_view kWhiteSpace = u" \t\r\n";
  text.remove_prefix(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
  text = text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
  if (text.starts_with(u'+')) text.remove_prefix(1);
  return CharacterChecks::IsAllDigits(text) ? text : std::u16string_view();
}

}  // namespace

std::string PharmacodeSymbology::Encode(const std::u16string& text) {
  const std::u16string_view digits = FindNumber(text);
  int value = 0;
  for (char16_t digit : digits) value = std::min(10 * value + digit - u'0', kMaxValue + 1);
  if (value < kMinValue || value > kMaxValue) {
    throw InvalidData("only a number from 3 to 131070 can be drawn, not '" + Utf16ToUtf8(text) + "'");
  }
  SetText(std::u16string(digits));

  // In the last bar a narrow one counts 1 and a wide one 2, in each bar before it twice as much.
  std::string pattern;
  for (; value > 0; value = (value - 1) / 2) pattern += value % 2 == 1 ? "13" : "23";
  pattern.pop_back();
  std::ranges::reverse(pattern);
  return pattern;
}

void PharmacodeSymbology::MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const {
  constexpr float kMinHeightInMillimeters = 6;
  SymbologyRenderer::MeasureBars(settings, layout);
  const int min_height =
      Saturate(UnitConverter::ToPixels(GraphicsUnit::Millimeter, settings.Resolution.DpiY, kMinHeightInMillimeters));
  layout.BarHeight = std::max(layout.BarHeight, min_height);
}

}  // namespace tavix
