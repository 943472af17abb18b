#include "values/culture_info.h"

#include <unicode/uloc.h>

#include <algorithm>
#include <functional>
#include <map>
#include <utility>

#include "base/exception.h"
#include "base/user_locale.h"
#include "values/local_zone.h"
#include "values/time_zone.h"

namespace tavix {
namespace {

using CulturePtr = std::shared_ptr<CultureInfo>;

enum CultureTypeBits : int32_t {
  kNeutralCultures = 1,
  kSpecificCultures = 2,
  kInstalledCultures = 4,
  kCustomCultures = 8,
  kAllKnownCultures = 64,
  kAllTypeBits = 127
};

// What all threads share.
struct SharedCultures {
  std::mutex Mutex;
  CulturePtr User, UserUI;
  CulturePtr ThreadDefault, ThreadDefaultUI;
  std::map<int32_t, CulturePtr> ById;
  std::map<std::string, CulturePtr, std::less<>> ByName;
};

SharedCultures& Shared() {
  static SharedCultures* const shared = new SharedCultures;  // outlives all threads of the caller
  return *shared;
}

thread_local CulturePtr thread_culture, thread_ui_culture;

template <class Value>
Value Locked(const Value& value) {
  std::lock_guard lock(Shared().Mutex);
  return value;
}

template <class Value>
void SetLocked(Value& target, Value value) {
  std::lock_guard lock(Shared().Mutex);
  target.swap(value);
}

// The culture that the environment names for a category of settings.
CultureName UserCultureName(const char* category) {
  std::string name = UserLocale(category);
  std::optional<CultureName> culture = FindCultureName(name);
  if (!culture) culture = FindCultureName(name.substr(0, name.find('-')));
  return culture ? culture->Specific() : CultureName{};
}

CultureName RequireName(std::string_view name) {
  std::optional<CultureName> found = FindCultureName(name);
  if (!found) throw ArgumentException("There is no culture named \"" + std::string(name) + "\".");
  return *found;
}

// The culture kept under the key, or the one that `make` makes, which is then kept.
template <class Key, class Map, class Make>
CulturePtr FindOrMake(Map& cultures, const Key& key, Make make) {
  {
    std::lock_guard lock(Shared().Mutex);
    auto found = cultures.find(key);
    if (found != cultures.end()) return found->second;
  }
  CulturePtr culture = make();
  std::lock_guard lock(Shared().Mutex);
  return cultures.emplace(key, culture).first->second;
}

std::u16string LocaleDisplayName(const CultureName& name, const std::string& language) {
  if (name.IsInvariant()) return u"Invariant Language (Invariant Country)";
  char16_t buffer[ULOC_FULLNAME_CAPACITY];
  UErrorCode status = U_ZERO_ERROR;
  int32_t length = uloc_getDisplayName(name.Locale.c_str(), language.c_str(), buffer, ULOC_FULLNAME_CAPACITY, &status);
  return std::u16string(buffer, static_cast<size_t>(std::clamp(length, 0, ULOC_FULLNAME_CAPACITY)));
}

}  // namespace

// ---- Cultures by name and number

CultureInfo::CultureInfo(CultureName name, bool use_user_override, bool is_read_only)
    : name_(std::move(name)),
      use_user_override_(use_user_override),
      is_read_only_(is_read_only),
      compare_info_(std::make_shared<tavix::CompareInfo>(tavix::CompareInfo{name_.SortName})),
      text_info_(std::make_shared<tavix::TextInfo>(name_)) {
  text_info_->IsReadOnly = is_read_only;
}

CulturePtr CultureInfo::Make(CultureName name, bool use_user_override, bool is_read_only) {
  return CulturePtr(new CultureInfo(std::move(name), use_user_override, is_read_only));
}

CulturePtr CultureInfo::CreateSpecificCulture(std::string_view name) {
  std::optional<CultureName> found = FindCultureName(name);
  size_t hyphen = name.find('-');
  if (!found && hyphen != name.npos) found = FindCultureName(name.substr(0, hyphen));
  return Make(found ? found->Specific() : RequireName(name), true, false);
}

CulturePtr CultureInfo::GetCultureInfo(int32_t id) {
  return FindOrMake(Shared().ById, id, [&] {
    std::optional<CultureName> name = FindCultureName(id);
    if (!name) throw ArgumentException("There is no culture with the identifier " + std::to_string(id) + ".");
    return Make(*name, false, true);
  });
}

CulturePtr CultureInfo::GetCultureInfo(std::string_view name) {
  return FindOrMake(Shared().ByName, LowerCase(name), [&] { return Make(RequireName(name), false, true); });
}

CulturePtr CultureInfo::GetCultureInfo(std::string_view name, std::string_view alternate_name) {
  // No name holds a line end.
  return FindOrMake(Shared().ByName, LowerCase(name) + "\n" + LowerCase(alternate_name), [&] {
    CulturePtr culture = Make(RequireName(name), false, true);
    CulturePtr alternate = GetCultureInfo(alternate_name);
    culture->compare_info_ = alternate->compare_info_;
    culture->text_info_ = alternate->text_info_;
    return culture;
  });
}

CulturePtr CultureInfo::GetCultureInfoByIetfLanguageTag(std::string_view tag) {
  CulturePtr culture;
  // These two are names, but no language tags.
  if (LowerCase(tag) != "zh-chs" && LowerCase(tag) != "zh-cht") culture = GetCultureInfo(tag);
  if (!culture || culture->Name() != culture->ToString()) {
    throw ArgumentException("\"" + std::string(tag) + "\" is no language tag.");
  }
  return culture;
}

std::vector<CulturePtr> CultureInfo::GetCultures(int32_t types) {
  if (types <= 0 || types > kAllTypeBits) {
    throw ArgumentOutOfRangeException("The culture types " + std::to_string(types) + " are not in 1 to 127.");
  }
  std::vector<CulturePtr> cultures;
  for (CultureName& name : AllCultureNames()) {
    CulturePtr culture = Make(std::move(name), false, false);
    if (types & (culture->CultureTypes() | kAllKnownCultures)) cultures.push_back(std::move(culture));
  }
  return cultures;
}

// ---- Cultures in force

CulturePtr CultureInfo::InvariantCulture() {
  static const CulturePtr invariant = Make({}, false, true);
  return invariant;
}

CulturePtr CultureInfo::CurrentCulture() {
  if (thread_culture) return thread_culture;
  SharedCultures& shared = Shared();
  std::lock_guard lock(shared.Mutex);
  if (shared.ThreadDefault) return shared.ThreadDefault;
  // Dates and numbers follow the setting for dates.
  if (!shared.User) shared.User = Make(UserCultureName("LC_TIME"), true, true);
  return shared.User;
}

CulturePtr CultureInfo::CurrentUICulture() {
  if (thread_ui_culture) return thread_ui_culture;
  CulturePtr thread_default = DefaultThreadCurrentUICulture();
  return thread_default ? thread_default : InstalledUICulture();
}

CulturePtr CultureInfo::InstalledUICulture() {
  SharedCultures& shared = Shared();
  std::lock_guard lock(shared.Mutex);
  if (!shared.UserUI) shared.UserUI = Make(UserCultureName("LC_MESSAGES"), true, true);
  return shared.UserUI;
}

void CultureInfo::SetCurrentCulture(CulturePtr culture) { thread_culture = std::move(culture); }
void CultureInfo::SetCurrentUICulture(CulturePtr culture) { thread_ui_culture = std::move(culture); }

CulturePtr CultureInfo::DefaultThreadCurrentCulture() { return Locked(Shared().ThreadDefault); }
CulturePtr CultureInfo::DefaultThreadCurrentUICulture() { return Locked(Shared().ThreadDefaultUI); }
void CultureInfo::SetDefaultThreadCurrentCulture(CulturePtr culture) {
  SetLocked(Shared().ThreadDefault, std::move(culture));
}
void CultureInfo::SetDefaultThreadCurrentUICulture(CulturePtr culture) {
  SetLocked(Shared().ThreadDefaultUI, std::move(culture));
}

void CultureInfo::ClearCachedData() {
  SharedCultures& shared = Shared();
  {
    std::lock_guard lock(shared.Mutex);
    shared.User.reset();
    shared.UserUI.reset();
    shared.ById.clear();
    shared.ByName.clear();
  }
  LocalZone::Forget();
  TimeZone::ResetTimeZone();
}

// ---- One culture

std::string CultureInfo::IetfLanguageTag() const {
  return Name() == "zh-CHT" ? "zh-Hant" : Name() == "zh-CHS" ? "zh-Hans" : Name();
}

int32_t CultureInfo::KeyboardLayoutId() const {
  constexpr int32_t kEnglishLayout = 1033;
  return LCID() == kCustomCultureId ? kEnglishLayout : LCID();
}

std::u16string CultureInfo::DisplayName() const { return LocaleDisplayName(name_, CurrentUICulture()->Locale()); }
std::u16string CultureInfo::NativeName() const { return LocaleDisplayName(name_, Locale()); }
std::u16string CultureInfo::EnglishName() const { return LocaleDisplayName(name_, "en"); }

std::string CultureInfo::TwoLetterISOLanguageName() const {
  return name_.IsInvariant() ? "iv" : Locale().substr(0, Locale().find('_'));
}

std::string CultureInfo::ThreeLetterISOLanguageName() const {
  return name_.IsInvariant() ? "ivl" : uloc_getISO3Language(Locale().c_str());
}

std::string CultureInfo::ThreeLetterWindowsLanguageName() const {
  std::string name = ThreeLetterISOLanguageName();
  for (char& c : name) c = static_cast<char>(c & ~32);
  return name;
}

int32_t CultureInfo::CultureTypes() const {
  int32_t types = (IsNeutralCulture() ? kNeutralCultures : kSpecificCultures) | kInstalledCultures;
  return LCID() == kCustomCultureId ? types | kCustomCultures : types;
}

CulturePtr CultureInfo::Parent() const {
  std::lock_guard lock(mutex_);
  if (!parent_) {
    CultureName parent = name_.Parent();
    parent_ = parent.IsInvariant() ? InvariantCulture() : Make(parent, use_user_override_, is_read_only_);
  }
  return parent_;
}

CulturePtr CultureInfo::GetConsoleFallbackUICulture() const {
  std::lock_guard lock(mutex_);
  if (!console_fallback_) {
    // Few consoles write from right to left.
    bool is_shown = !uloc_isRightToLeft(Locale().c_str());
    console_fallback_ = Make(is_shown ? name_.Specific() : RequireName("en-US"), false, true);
  }
  return console_fallback_;
}

std::shared_ptr<NumberFormat> CultureInfo::NumberFormat() const {
  std::lock_guard lock(mutex_);
  if (!number_format_) {
    number_format_ = std::make_shared<tavix::NumberFormat>(
        name_.IsInvariant() ? tavix::NumberFormat() : tavix::NumberFormat::ForLocale(Locale()));
    number_format_->IsReadOnly = is_read_only_;
  }
  return number_format_;
}

std::shared_ptr<DateTimeFormat> CultureInfo::DateTimeFormat() const {
  std::lock_guard lock(mutex_);
  if (!date_time_format_) {
    date_time_format_ = std::make_shared<tavix::DateTimeFormat>(
        name_.IsInvariant() ? tavix::DateTimeFormat() : tavix::DateTimeFormat::ForLocale(Locale()));
    date_time_format_->IsReadOnly = is_read_only_;
  }
  return date_time_format_;
}

void CultureInfo::SetNumberFormat(std::shared_ptr<tavix::NumberFormat> format) {
  if (!format) throw ArgumentNullException("The number format is missing.");
  if (is_read_only_) throw InvalidOperationException("The culture " + ToString() + " is read-only; change a clone.");
  std::lock_guard lock(mutex_);
  number_format_ = std::move(format);
}

void CultureInfo::SetDateTimeFormat(std::shared_ptr<tavix::DateTimeFormat> format) {
  if (!format) throw ArgumentNullException("The date and time format is missing.");
  if (is_read_only_) throw InvalidOperationException("The culture " + ToString() + " is read-only; change a clone.");
  std::lock_guard lock(mutex_);
  date_time_format_ = std::move(format);
}

CulturePtr CultureInfo::Copy(bool is_read_only) const {
  auto copied = [&](const auto& object) {
    auto copy = std::make_shared<std::remove_cvref_t<decltype(*object)>>(*object);
    copy->IsReadOnly = is_read_only;
    return copy;
  };
  CulturePtr copy = Make(name_, use_user_override_, is_read_only);
  copy->compare_info_ = compare_info_;
  copy->text_info_ = copied(text_info_);
  std::lock_guard lock(mutex_);
  if (number_format_) copy->number_format_ = copied(number_format_);
  if (date_time_format_) copy->date_time_format_ = copied(date_time_format_);
  return copy;
}

CulturePtr CultureInfo::Clone() const { return Copy(false); }

CulturePtr CultureInfo::ReadOnly(const CulturePtr& culture) {
  return culture->is_read_only_ ? culture : culture->Copy(true);
}

int32_t CultureInfo::Hash() const {
  std::hash<std::string> hash;
  return static_cast<int32_t>(static_cast<uint32_t>(hash(Name()) + hash(compare_info_->Name)));
}

}  // namespace tavix
