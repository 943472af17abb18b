#include "exports/marshalling.h"
#include "exports/type_descriptor.h"
#include "tavix/culture_info.h"
#include "values/culture_info.h"

using namespace tavix;

namespace {

std::string NameFrom(const char* text) { return text ? text : ""; }

char* TextToPtr(const std::string& text) { return Utf8ToPtr(text); }
char* TextToPtr(const std::u16string& text) { return StringToPtr(text); }

}  // namespace

// What is asked of one culture.
#define TAVIX_CULTURE_EXPORT(Type, name, expression)           \
  Type CultureInfo_##name(TavixHandle culture, char** error) { \
    return Export(error, [&]() -> Type {                       \
      auto c = RequireObject<CultureInfo>(culture);            \
      return expression;                                       \
    });                                                        \
  }

// A culture that stands for itself, and its setter, for which 0 is a culture or is not.
#define TAVIX_CULTURE_SETTING(Name, Find)                                       \
  TavixHandle CultureInfo_get_##Name(char** error) {                            \
    return Export(error, [&] { return ObjectToPtr(CultureInfo::Name()); });     \
  }                                                                             \
  void CultureInfo_set_##Name(TavixHandle culture, char** error) {              \
    Export(error, [&] { CultureInfo::Set##Name(Find<CultureInfo>(culture)); }); \
  }
TAVIX_CULTURE_SETTING(CurrentCulture, RequireObject)
TAVIX_CULTURE_SETTING(CurrentUICulture, RequireObject)
TAVIX_CULTURE_SETTING(DefaultThreadCurrentCulture, PtrToObject)
TAVIX_CULTURE_SETTING(DefaultThreadCurrentUICulture, PtrToObject)

TavixHandle CultureInfo_get_InstalledUICulture(char** error) {
  return Export(error, [&] { return ObjectToPtr(CultureInfo::InstalledUICulture()); });
}
TavixHandle CultureInfo_get_InvariantCulture(char** error) {
  return Export(error, [&] { return ObjectToPtr(CultureInfo::InvariantCulture()); });
}
TavixHandle CultureInfo_CreateSpecificCulture(const char* name, char** error) {
  return Export(error, [&] { return ObjectToPtr(CultureInfo::CreateSpecificCulture(NameFrom(name))); });
}
TavixHandle CultureInfo_GetCultureInfo(int32_t culture_id, char** error) {
  return Export(error, [&] { return ObjectToPtr(CultureInfo::GetCultureInfo(culture_id)); });
}
TavixHandle CultureInfo_GetCultureInfoN(const char* name, char** error) {
  return Export(error, [&] { return ObjectToPtr(CultureInfo::GetCultureInfo(NameFrom(name))); });
}
TavixHandle CultureInfo_GetCultureInfoNA(const char* name, const char* alternate_name, char** error) {
  return Export(error,
                [&] { return ObjectToPtr(CultureInfo::GetCultureInfo(NameFrom(name), NameFrom(alternate_name))); });
}
TavixHandle CultureInfo_GetCultureInfoByIetfLanguageTag(const char* tag, char** error) {
  return Export(error, [&] { return ObjectToPtr(CultureInfo::GetCultureInfoByIetfLanguageTag(NameFrom(tag))); });
}
IntPtrArray CultureInfo_GetCultures(int32_t culture_types, char** error) {
  return Export(error, [&] {
    std::vector<TavixHandle> handles;
    for (const auto& culture : CultureInfo::GetCultures(culture_types)) handles.push_back(ObjectToPtr(culture));
    return HandlesToArray(handles);
  });
}
void CultureInfo_ClearCachedData(TavixHandle culture, char** error) {
  Export(error, [&] {
    RequireObject<CultureInfo>(culture);
    CultureInfo::ClearCachedData();
  });
}

TAVIX_CULTURE_EXPORT(char*, get_Name, TextToPtr(c->Name()))
TAVIX_CULTURE_EXPORT(char*, ToString, TextToPtr(c->ToString()))
TAVIX_CULTURE_EXPORT(char*, get_DisplayName, TextToPtr(c->DisplayName()))
TAVIX_CULTURE_EXPORT(char*, get_NativeName, TextToPtr(c->NativeName()))
TAVIX_CULTURE_EXPORT(char*, get_EnglishName, TextToPtr(c->EnglishName()))
TAVIX_CULTURE_EXPORT(char*, get_TwoLetterISOLanguageName, TextToPtr(c->TwoLetterISOLanguageName()))
TAVIX_CULTURE_EXPORT(char*, get_ThreeLetterISOLanguageName, TextToPtr(c->ThreeLetterISOLanguageName()))
TAVIX_CULTURE_EXPORT(char*, get_ThreeLetterWindowsLanguageName, TextToPtr(c->ThreeLetterWindowsLanguageName()))
TAVIX_CULTURE_EXPORT(char*, get_IetfLanguageTag, TextToPtr(c->IetfLanguageTag()))
TAVIX_CULTURE_EXPORT(int32_t, get_LCID, c->LCID())
TAVIX_CULTURE_EXPORT(int32_t, get_KeyboardLayoutId, c->KeyboardLayoutId())
TAVIX_CULTURE_EXPORT(int32_t, get_CultureTypes, c->CultureTypes())
TAVIX_CULTURE_EXPORT(uint8_t, get_IsNeutralCulture, c->IsNeutralCulture())
TAVIX_CULTURE_EXPORT(uint8_t, get_UseUserOverride, c->UseUserOverride())
TAVIX_CULTURE_EXPORT(uint8_t, get_IsReadOnly, c->IsReadOnly())
TAVIX_CULTURE_EXPORT(int32_t, GetHashCode, c->Hash())
TAVIX_CULTURE_EXPORT(TavixHandle, get_Parent, ObjectToPtr(c->Parent()))
TAVIX_CULTURE_EXPORT(TavixHandle, GetConsoleFallbackUICulture, ObjectToPtr(c->GetConsoleFallbackUICulture()))
TAVIX_CULTURE_EXPORT(TavixHandle, get_CompareInfo, ObjectToPtr(c->CompareInfo()))
TAVIX_CULTURE_EXPORT(TavixHandle, get_TextInfo, ObjectToPtr(c->TextInfo()))
TAVIX_CULTURE_EXPORT(TavixHandle, get_NumberFormat, ObjectToPtr(c->NumberFormat()))
TAVIX_CULTURE_EXPORT(TavixHandle, get_DateTimeFormat, ObjectToPtr(c->DateTimeFormat()))
TAVIX_CULTURE_EXPORT(TavixHandle, Clone, ObjectToPtr(c->Clone()))
TAVIX_CULTURE_EXPORT(TavixHandle, ReadOnly, ObjectToPtr(CultureInfo::ReadOnly(c)))

void CultureInfo_set_NumberFormat(TavixHandle culture, TavixHandle number_format, char** error) {
  Export(error,
         [&] { RequireObject<CultureInfo>(culture)->SetNumberFormat(PtrToObject<NumberFormat>(number_format)); });
}
void CultureInfo_set_DateTimeFormat(TavixHandle culture, TavixHandle date_time_format, char** error) {
  Export(error, [&] {
    RequireObject<CultureInfo>(culture)->SetDateTimeFormat(PtrToObject<DateTimeFormat>(date_time_format));
  });
}
TavixHandle CultureInfo_GetFormat(TavixHandle culture, TavixHandle format_type, char** error) {
  return Export(error, [&]() -> TavixHandle {
    auto c = RequireObject<CultureInfo>(culture);
    auto type = PtrToObject<TypeDescriptor>(format_type);
    if (type && type->Type == typeid(NumberFormat)) return ObjectToPtr(c->NumberFormat());
    if (type && type->Type == typeid(DateTimeFormat)) return ObjectToPtr(c->DateTimeFormat());
    return 0;
  });
}
uint8_t CultureInfo_Equals(TavixHandle culture, TavixHandle other, char** error) {
  return Export(error, [&] {
    auto c = RequireObject<CultureInfo>(culture);
    return HandleTable::Instance().Names<CultureInfo>(other) && *c == *RequireObject<CultureInfo>(other);
  });
}
