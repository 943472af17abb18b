#include "fonts/opentype/name_table.h"

#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H

#include <unicode/unistr.h>

#include <string_view>
#include <utility>

namespace tavix {
namespace {

struct Platform {
  FT_UShort Id;
  FT_UShort English;  // its language number
};
constexpr Platform kPlatforms[] = {{TT_PLATFORM_MICROSOFT, TT_MS_LANGID_ENGLISH_UNITED_STATES},
                                   {TT_PLATFORM_MACINTOSH, TT_MAC_LANGID_ENGLISH},
                                   {TT_PLATFORM_APPLE_UNICODE, 0}};

// Empty for encodings that hardly any font uses.
std::u16string Decode(const FT_SfntName& name) {
  std::string_view bytes(reinterpret_cast<const char*>(name.string), name.string_len);
  if (name.platform_id == TT_PLATFORM_MACINTOSH) {
    if (name.encoding_id > TT_MAC_ID_KOREAN && name.encoding_id != TT_MAC_ID_SIMPLIFIED_CHINESE) return {};
    icu::UnicodeString text(bytes.data(), static_cast<int32_t>(bytes.size()), "windows-1252");
    return {text.getBuffer(), static_cast<size_t>(text.length())};
  }
  if (name.platform_id == TT_PLATFORM_MICROSOFT && name.encoding_id != TT_MS_ID_SYMBOL_CS &&
      name.encoding_id != TT_MS_ID_UNICODE_CS && name.encoding_id != TT_MS_ID_UCS_4) {
    return {};
  }
  std::u16string text;
  for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
    text += static_cast<char16_t>(name.string[i] << 8 | name.string[i + 1]);
  }
  return text;
}

}  // namespace

std::vector<std::u16string> ReadFontNames(FT_Face face, FontNameId id) {
  std::vector<std::u16string> texts;
  for (const Platform& platform : kPlatforms) {
    for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count(face); ++i) {
      FT_SfntName name;
      if (FT_Get_Sfnt_Name(face, i, &name) || name.name_id != static_cast<FT_UShort>(id) ||
          name.platform_id != platform.Id) {
        continue;
      }
      std::u16string text = Decode(name);
      if (text.empty()) continue;
      texts.insert(name.language_id == platform.English ? texts.begin() : texts.end(), std::move(text));
    }
    if (!texts.empty()) break;
  }
  return texts;
}

}  // namespace tavix
