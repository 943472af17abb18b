#include "values/culture_name.h"

#include <unicode/uenum.h>
#include <unicode/uloc.h>

#include <algorithm>
#include <new>
#include <set>

namespace tavix {
namespace {

// Cultures whose names or numbers the rules do not give: those with a sort order of their own, and the older names of
// the two Chinese scripts.
struct SpecialCulture {
  const char *name, *sort_name, *locale;
  int32_t id;
};
constexpr SpecialCulture kSpecialCultures[] = {
    {"de-DE", "de-DE_phoneb", "de_DE", 0x10407},      {"es-ES", "es-ES_tradnl", "es_ES", 0x040A},
    {"zh-CN", "zh-CN_stroke", "zh_Hans_CN", 0x20804}, {"zh-CHS", "zh-CHS", "zh_Hans", 0x0004},
    {"zh-CHT", "zh-CHT", "zh_Hant", 0x7C04},
};

CultureName ToName(const SpecialCulture& culture) { return {culture.name, culture.sort_name, culture.locale}; }

// The text that one of ICU's functions writes into a buffer; empty when it fails.
template <class Function>
std::string IcuText(Function write) {
  char buffer[ULOC_FULLNAME_CAPACITY];
  UErrorCode status = U_ZERO_ERROR;
  int32_t length = write(buffer, static_cast<int32_t>(sizeof buffer), &status);
  return U_SUCCESS(status) && length > 0 ? std::string(buffer, static_cast<size_t>(length)) : "";
}

std::string Language(const std::string& locale) {
  return IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_getLanguage(locale.c_str(), b, n, s); });
}
std::string Script(const std::string& locale) {
  return IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_getScript(locale.c_str(), b, n, s); });
}
std::string Region(const std::string& locale) {
  return IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_getCountry(locale.c_str(), b, n, s); });
}
// With script and region, the likely ones where the name has none.
std::string Maximized(const std::string& locale) {
  return IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_addLikelySubtags(locale.c_str(), b, n, s); });
}

// ICU's locales, and the older names under which it also finds them.
const std::set<std::string, std::less<>>& KnownLocales() {
  static const std::set<std::string, std::less<>> locales = [] {
    std::set<std::string, std::less<>> known;
    UErrorCode status = U_ZERO_ERROR;
    UEnumeration* names = uloc_openAvailableByType(ULOC_AVAILABLE_WITH_LEGACY_ALIASES, &status);
    while (const char* name = uenum_next(names, nullptr, &status)) known.insert(name);
    uenum_close(names);
    if (U_FAILURE(status)) throw std::bad_alloc();  // nothing else can fail; the next call tries again
    return known;
  }();
  return locales;
}

CultureName FromLocale(std::string locale) {
  std::string language = Language(locale), region = Region(locale);
  // Chinese regions are named without their script, which nevertheless stands between region and language.
  if (language == "zh" && !region.empty()) {
    if (Script(locale).empty()) locale = Maximized(locale);
    if (Maximized(language + "_" + region) == locale) return {language + "-" + region, language + "-" + region, locale};
  }
  std::string name = locale;
  std::replace(name.begin(), name.end(), '_', '-');
  return {name, name, locale};
}

}  // namespace

std::string LowerCase(std::string_view name) {
  std::string lower(name);
  for (char& c : lower) {
    if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
  }
  return lower;
}

bool CultureName::IsNeutral() const { return !IsInvariant() && Region(Locale).empty(); }

int32_t CultureName::Id() const {
  if (IsInvariant()) return kInvariantCultureId;
  for (const SpecialCulture& special : kSpecialCultures) {
    if (SortName == special.sort_name) return special.id;
  }
  // ICU answers with the number of the language for a region that has none.
  uint32_t id = uloc_getLCID(Locale.c_str());
  std::string same = IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_getLocaleForLCID(id, b, n, s); });
  bool is_own = id != 0 && Maximized(same) == Maximized(Locale) && Region(same).empty() == Region(Locale).empty() &&
                (!Region(same).empty() || Script(same) == Script(Locale));
  return is_own ? static_cast<int32_t>(id) : kCustomCultureId;
}

CultureName CultureName::Parent() const {
  std::string parent =
      IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_getParent(Locale.c_str(), b, n, s); });
  return parent.empty() || !KnownLocales().contains(parent) ? CultureName{} : FromLocale(parent);
}

CultureName CultureName::Specific() const {
  if (!IsNeutral()) return *this;
  std::string maximized = Maximized(Locale), region = Region(maximized);
  for (const std::string& locale : {Locale + "_" + region, maximized}) {
    if (KnownLocales().contains(locale)) return FromLocale(locale);
  }
  return *this;
}

std::optional<CultureName> FindCultureName(std::string_view name) {
  if (name.empty()) return CultureName{};
  for (const SpecialCulture& special : kSpecialCultures) {
    if (LowerCase(name) == LowerCase(special.sort_name)) return ToName(special);
  }
  if (name.find('_') != name.npos || name.size() >= ULOC_FULLNAME_CAPACITY) return std::nullopt;
  int32_t read = 0;
  std::string locale = IcuText([&](char* b, int32_t n, UErrorCode* s) {
    return uloc_forLanguageTag(std::string(name).c_str(), b, n, &read, s);
  });
  if (read != static_cast<int32_t>(name.size()) || !KnownLocales().contains(locale)) return std::nullopt;
  return FromLocale(locale);
}

std::optional<CultureName> FindCultureName(int32_t id) {
  if (id <= 0 || id == kCustomCultureId) return std::nullopt;
  if (id == kInvariantCultureId) return CultureName{};
  for (const SpecialCulture& special : kSpecialCultures) {
    if (id == special.id && special.name != std::string_view(special.sort_name)) return ToName(special);
  }
  std::string locale = IcuText(
      [&](char* b, int32_t n, UErrorCode* s) { return uloc_getLocaleForLCID(static_cast<uint32_t>(id), b, n, s); });
  if (!KnownLocales().contains(locale)) return std::nullopt;
  CultureName name = FromLocale(locale);
  return name.Id() == id ? std::optional(name) : std::nullopt;
}

std::vector<CultureName> AllCultureNames() {
  std::vector<CultureName> names;
  for (int32_t i = 0; i < uloc_countAvailable(); ++i) {
    std::string locale = uloc_getAvailable(i);
    bool has_variant =
        IcuText([&](char* b, int32_t n, UErrorCode* s) { return uloc_getVariant(locale.c_str(), b, n, s); }) != "";
    if (!has_variant) names.push_back(FromLocale(locale));
  }
  return names;
}

}  // namespace tavix
