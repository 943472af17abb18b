#include "fonts/font_name_cache.h"

#include <new>
#include <string_view>

#include "base/memory_exception.h"
#include "base/utf.h"

namespace tavix {
namespace {

// Where the lists of the machine and those of the user are.
constexpr char kSettings[] =
    "<fontconfig>"
    "<cachedir>/var/cache/fontconfig</cachedir>"
    "<cachedir prefix=\"xdg\">fontconfig</cachedir>"
    "</fontconfig>";

const FcChar8* ToFontconfig(const char* text) { return reinterpret_cast<const FcChar8*>(text); }

// One of the texts that a font has for `member`; null behind the last one.
const char* GetText(const FcPattern* font, const char* member, int index = 0) {
  FcChar8* text = nullptr;
  return FcPatternGetString(font, member, index, &text) == FcResultMatch ? reinterpret_cast<const char*>(text)
                                                                         : nullptr;
}

}  // namespace

// fontconfig ends the process when it lacks memory.
FontNameCache::FontNameCache() : config_(HasPlentyOfMemory() ? FcConfigCreate() : nullptr) {
  if (config_) FcConfigParseAndLoadFromMemory(config_.get(), ToFontconfig(kSettings), /*complain=*/FcFalse);
}

const std::vector<std::u16string>* FontNameCache::FindNames(const std::string& path) {
  if (!config_) return nullptr;
  if (const auto folder = std::string_view(path).substr(0, path.rfind('/')); folder != folder_) {
    folder_ = folder;
    list_ = ReadList(folder_);
  }
  return list_ ? &(*list_)[path] : nullptr;
}

std::optional<FontNameCache::NamesByPath> FontNameCache::ReadList(const std::string& folder) const {
  const std::unique_ptr<FcCache, decltype([](FcCache* list) { FcDirCacheUnload(list); })> list(
      FcDirCacheLoad(ToFontconfig(folder.c_str()), config_.get(), nullptr));
  if (!list) return std::nullopt;
  const std::unique_ptr<FcFontSet, decltype([](FcFontSet* fonts) { FcFontSetDestroy(fonts); })> fonts(
      FcCacheCopySet(list.get()));
  if (!fonts) throw std::bad_alloc();

  NamesByPath names;
  for (int i = 0; i < fonts->nfont; ++i) {
    const FcPattern* font = fonts->fonts[i];
    const char* path = GetText(font, FC_FILE);
    const char* format = GetText(font, FC_FONTFORMAT);
    if (!path || !format || (format != std::string_view("TrueType") && format != std::string_view("CFF"))) continue;
    for (const char* member : {FC_FAMILY, FC_FULLNAME}) {
      for (int j = 0; const char* name = GetText(font, member, j); ++j) names[path].push_back(Utf8ToUtf16(name));
    }
  }
  return names;
}

}  // namespace tavix
