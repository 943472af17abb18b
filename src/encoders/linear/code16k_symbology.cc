#include "encoders/linear/code16k_symbology.h"

#include <algorithm>

#include "base/saturate.h"
#include "encoders/common/character_checks.h"
#include "encoders/common/text_pattern_helper.h"
#include "encoders/common/unit_converter.h"
#include "symbology/check_digits.h"
#include "symbology/code128_patterns.h"
#include "symbology/code16k_patterns.h"

namespace tavix {
namespace {

constexpr size_t kCharactersPerRow = 5;
constexpr size_t kMinRows = 2;
constexpr size_t kMaxRows = 16;
constexpr size_t kCheckCharacters = 2;

constexpr char16_t kSwitchTo[] = {kCode128ToSetA, kCode128ToSetB, kCode128ToSetC};

}  // namespace

std::string Code16KSymbology::Encode(const std::u16string& text) {
  const std::u16string values = ToValues(text);
  std::string pattern;
  for (size_t start = 0; start < values.size(); start += kCharactersPerRow) {
    const int row = static_cast<int>(start / kCharactersPerRow) + 1;
    if (row > 1) pattern += '\n';
    pattern += TextPatternHelper::WidthsToModules(Code16KStartWidths(row)) + '1';
    for (char16_t value : values.substr(start, kCharactersPerRow)) {
      pattern += TextPatternHelper::WidthsToModules(Code16KWidths(value), false);
    }
    pattern += TextPatternHelper::WidthsToModules(Code16KStopWidths(row), false);
  }
  return pattern;
}

std::u16string Code16KSymbology::ToValues(const std::u16string& text) const {
  if (text.find_first_not_of(u" \t\n\v\f\r") == text.npos) throw InvalidData("a text of spaces gives no symbol");

  // Pairs of digits are written in set C, all else in set B, or in set A from a control character on.
  std::u16string values(1, 0);  // the mode character comes first
  CodeSet first_set = CodeSet::B;
  CodeSet set = CodeSet::B;
  for (size_t i = 0; i < text.size(); ++i) {
    const char16_t character = text[i];
    if (character > 127) {
      throw InvalidData("the character with the code " + std::to_string(character) + " cannot be drawn");
    }
    const bool is_pair = i + 1 < text.size() && CharacterChecks::IsAllDigits(std::u16string_view(text).substr(i, 2));
    const bool stays_in_a = set == CodeSet::A && character < 96;
    const CodeSet next_set = is_pair ? CodeSet::C : character < 32 || stays_in_a ? CodeSet::A : CodeSet::B;
    if (i == 0) {
      first_set = next_set;
    } else if (next_set != set) {
      values += kSwitchTo[static_cast<int>(next_set)];
    }
    set = next_set;

    int value = set == CodeSet::A ? Code128ValueInSetA(character) : Code128ValueInSetB(character);
    if (is_pair) value = 10 * (character - u'0') + text[++i] - u'0';
    values += static_cast<char16_t>(value);
  }

  const size_t needed = values.size() + kCheckCharacters;
  const size_t rows = std::max((needed + kCharactersPerRow - 1) / kCharactersPerRow, kMinRows);
  if (rows > kMaxRows) {
    throw InvalidData("the text takes " + std::to_string(needed) + " characters; a symbol holds " +
                      std::to_string(kMaxRows * kCharactersPerRow));
  }
  values[0] = static_cast<char16_t>(7 * (rows - kMinRows) + static_cast<size_t>(first_set));
  values.resize(rows * kCharactersPerRow - kCheckCharacters, kCode16KPad);
  return values + Code16KCheckDigit(values);
}

void Code16KSymbology::MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const {
  const float dpi = settings.Resolution.DpiY;
  float inches = UnitConverter::ToInches(settings.Unit, dpi, settings.BarHeight);
  if (!(inches >= 0.3f && inches <= 0.4f)) inches = 0.35f;
  layout.BarHeight = Saturate(UnitConverter::ToPixels(GraphicsUnit::Inch, dpi, inches));
}

void Code16KSymbology::DrawBorder(DrawingGraphics& graphics, const GeneratorContext& settings,
                                  const LayoutRecord& layout) const {
  const float left = layout.SymbolOrigin.X;
  const float right = left + layout.BarsSize.Width;
  const float top = layout.SymbolOrigin.Y + layout.BarsTop;
  const int rows = Saturate(layout.BarsSize.Height) / layout.BarHeight;
  const float module = static_cast<float>(layout.ModuleWidth);
  const SolidBrush brush(settings.BarColor);
  for (int row = 0; row <= rows; ++row) {
    // The outermost lines cover the quiet zones as well, 10 modules on the left and one on the right.
    const bool is_outermost = row == 0 || row == rows;
    const float start = is_outermost ? std::max(left - 10 * module, 0.0f) : left;
    const float end = is_outermost ? right + module : right;
    graphics.FillRectangle(brush, {start, top + static_cast<float>(row * layout.BarHeight), end - start, 1});
  }
}

}  // namespace tavix
