/*
 * Writes the set flags of a string format as readable text, by going through a table of flags and
 * names.
 */
#include "graphics/drawing_string_format.h"

#include "base/string_helper.h"

namespace tavix {

std::u16string DrawingStringFormat::ToString() const {
  static constexpr struct {
    Flag Value;
    const char16_t* Name;
  } kNames[] = {{kRightToLeft, u"RightToLeft"},
                {kVertical, u"Vertical"},
                {kMayOverhang, u"MayOverhang"},
                {kShowControls, u"ShowControls"},
                {kNoFontFallback, u"NoFontFallback"},
                {kMeasureTrailingSpaces, u"MeasureTrailingSpaces"},
                {kNoWrap, u"NoWrap"},
                {kLineLimit, u"LineLimit"},
                {kNoClip, u"NoClip"}};
  std::vector<std::u16string> names;
  for (const auto& [flag, name] : kNames) {
    // The names come in the order of the table: 0x5000 gives NoWrap, NoClip. Bits without an entry
    // are passed over, so 0x8 alone reads as no flags.
    if (Has(flag)) names.emplace_back(name);
  }
  return u"StringFormat: " + (names.empty() ? u"no flags" : StringHelper::Join(names, u", "));
}

}  // namespace tavix
