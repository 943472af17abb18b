#include "generator/barcode_settings.h"

#include "base/code_page_table.h"
#include "fonts/font_collection.h"
#include "fonts/scaled_font.h"

namespace tavix {
namespace {

constexpr std::u16string_view kDefaultFamily = u"Liberation Sans";

}  // namespace

std::shared_ptr<ScaledFont> MakeFont(std::u16string_view family, float size, int32_t style) {
  return std::make_shared<ScaledFont>(size, style, FontCollection::GetInstance().GetFontOrFallback(family, style));
}

BarcodeSettings::BarcodeSettings()
    : TextFont(MakeFont(kDefaultFamily, 8, 0)),
      TopTextFont(MakeFont(kDefaultFamily, 14, 0)),
      BottomTextFont(TopTextFont) {
  CodePages::EnsureRegistered();
}

}  // namespace tavix
