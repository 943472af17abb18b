/* Cultures: a language and region, with the ways in which people there write dates and numbers.
 *
 * Each thread has a culture of its own, by which dates, time spans, points, sizes and rectangles are written and read.
 * Until it sets one, it has the default for threads, and without that the one that the environment names (LC_ALL,
 * LC_TIME, LANG). */
#ifndef TAVIX_CULTURE_INFO_H_
#define TAVIX_CULTURE_INFO_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Cultures by name ("de-DE", "de", "zh-Hant-HK"; empty for the invariant one) and by Windows identifier. */

/* Read-only, and the same object for all who ask. The second name gives the rules for comparing and letter case. */
TAVIX_API TavixHandle CultureInfo_GetCultureInfo(int32_t culture_id, char** error);
TAVIX_API TavixHandle CultureInfo_GetCultureInfoN(const char* name, char** error);
TAVIX_API TavixHandle CultureInfo_GetCultureInfoNA(const char* name, const char* alternate_name, char** error);
TAVIX_API TavixHandle CultureInfo_GetCultureInfoByIetfLanguageTag(const char* tag, char** error);

/* New and writable. A language stands for the region where most people speak it, and so does a region that is not known
 * for its language. */
TAVIX_API TavixHandle CultureInfo_CreateSpecificCulture(const char* name, char** error);

/* The culture that belongs to no region; programs write files with it. */
TAVIX_API TavixHandle CultureInfo_get_InvariantCulture(char** error);

/* The kinds asked for, added up: 1 languages, 2 languages with a region, 4 both, 8 those without a Windows identifier,
 * 64 all. */
TAVIX_API IntPtrArray CultureInfo_GetCultures(int32_t culture_types, char** error);

/* ---- Cultures in force. The second one of each pair is for the names that users see. */

TAVIX_API TavixHandle CultureInfo_get_CurrentCulture(char** error);
TAVIX_API void CultureInfo_set_CurrentCulture(TavixHandle culture, char** error);
TAVIX_API TavixHandle CultureInfo_get_CurrentUICulture(char** error);
TAVIX_API void CultureInfo_set_CurrentUICulture(TavixHandle culture, char** error);

/* For threads that have not set their own. 0 takes the default away, and is returned when there is none. */
TAVIX_API TavixHandle CultureInfo_get_DefaultThreadCurrentCulture(char** error);
TAVIX_API void CultureInfo_set_DefaultThreadCurrentCulture(TavixHandle culture, char** error);
TAVIX_API TavixHandle CultureInfo_get_DefaultThreadCurrentUICulture(char** error);
TAVIX_API void CultureInfo_set_DefaultThreadCurrentUICulture(TavixHandle culture, char** error);

TAVIX_API TavixHandle CultureInfo_get_InstalledUICulture(char** error);

/* Reads the environment and the system's time zone anew. Takes any culture. */
TAVIX_API void CultureInfo_ClearCachedData(TavixHandle culture, char** error);

/* ---- What a culture is called */

TAVIX_API char* CultureInfo_get_Name(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_ToString(TavixHandle culture, char** error); /* with a special sort order: "de-DE_phoneb" */
TAVIX_API char* CultureInfo_get_DisplayName(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_get_NativeName(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_get_EnglishName(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_get_TwoLetterISOLanguageName(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_get_ThreeLetterISOLanguageName(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_get_ThreeLetterWindowsLanguageName(TavixHandle culture, char** error);
TAVIX_API char* CultureInfo_get_IetfLanguageTag(TavixHandle culture, char** error);

/* The Windows identifier; 4096 for cultures without one. */
TAVIX_API int32_t CultureInfo_get_LCID(TavixHandle culture, char** error);
TAVIX_API int32_t CultureInfo_get_KeyboardLayoutId(TavixHandle culture, char** error);

/* ---- What it is */

/* A region's is its language; a language's is the invariant culture. */
TAVIX_API TavixHandle CultureInfo_get_Parent(TavixHandle culture, char** error);
TAVIX_API uint8_t CultureInfo_get_IsNeutralCulture(TavixHandle culture, char** error); /* a language without a region */
TAVIX_API int32_t CultureInfo_get_CultureTypes(TavixHandle culture, char** error);     /* as for GetCultures */
TAVIX_API uint8_t CultureInfo_get_UseUserOverride(TavixHandle culture, char** error);
TAVIX_API uint8_t CultureInfo_get_IsReadOnly(TavixHandle culture, char** error);
TAVIX_API TavixHandle CultureInfo_GetConsoleFallbackUICulture(TavixHandle culture, char** error);

/* The second handle may name anything, or nothing. */
TAVIX_API uint8_t CultureInfo_Equals(TavixHandle culture, TavixHandle other, char** error);
TAVIX_API int32_t CultureInfo_GetHashCode(TavixHandle culture, char** error);

/* ---- Its rules and formats, whose parts are reached by name (members.h) */

TAVIX_API TavixHandle CultureInfo_get_CompareInfo(TavixHandle culture, char** error);
TAVIX_API TavixHandle CultureInfo_get_TextInfo(TavixHandle culture, char** error);

/* A read-only culture refuses new formats; take a clone. */
TAVIX_API TavixHandle CultureInfo_get_NumberFormat(TavixHandle culture, char** error);
TAVIX_API void CultureInfo_set_NumberFormat(TavixHandle culture, TavixHandle number_format, char** error);
TAVIX_API TavixHandle CultureInfo_get_DateTimeFormat(TavixHandle culture, char** error);
TAVIX_API void CultureInfo_set_DateTimeFormat(TavixHandle culture, TavixHandle date_time_format, char** error);

/* The format that a type descriptor names. No function makes descriptors yet: 0 for all else. */
TAVIX_API TavixHandle CultureInfo_GetFormat(TavixHandle culture, TavixHandle format_type, char** error);

/* A writable copy, and one that is read-only: the culture itself when it is read-only already. */
TAVIX_API TavixHandle CultureInfo_Clone(TavixHandle culture, char** error);
TAVIX_API TavixHandle CultureInfo_ReadOnly(TavixHandle culture, char** error);

#ifdef __cplusplus
}
#endif

#endif
