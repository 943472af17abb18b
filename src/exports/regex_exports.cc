#include "exports/marshalling.h"
#include "tavix/regex.h"
#include "values/regex_cache.h"
#include "values/regex_parser.h"

using namespace tavix;

namespace {

std::shared_ptr<Regex> FromCache(const char* pattern, int32_t options = 0) {
  return RegexCache::Get(PtrToString(pattern), options);
}

std::shared_ptr<Regex> FromCache(const char* pattern, int32_t options, TavixHandle timeout) {
  return RegexCache::Get(PtrToString(pattern), options, PtrToValue<TimeSpan>(timeout));
}

// Some functions take a regex beside the pattern that they use: it must be one, or none.
void TestUnused(TavixHandle regex) { PtrToObject<Regex>(regex); }

}  // namespace

TavixHandle Regex_CreateRegexP(const char* pattern, char** error) {
  return Export(error, [&] { return ObjectToPtr(Regex::Create(PtrToString(pattern))); });
}
TavixHandle Regex_CreateRegexPO(const char* pattern, int32_t options, char** error) {
  return Export(error, [&] { return ObjectToPtr(Regex::Create(PtrToString(pattern), options)); });
}

int32_t Regex_get_Options(TavixHandle regex, char** error) {
  return Export(error, [&] { return RequireObject<Regex>(regex)->Options(); });
}
TavixHandle Regex_get_MatchTimeout(TavixHandle regex, char** error) {
  return Export(error, [&] { return ValueToPtr(RequireObject<Regex>(regex)->MatchTimeout()); });
}
uint8_t Regex_get_RightToLeft(TavixHandle regex, char** error) {
  return Export(error, [&] { return RequireObject<Regex>(regex)->RightToLeft(); });
}
char* Regex_ToString(TavixHandle regex, char** error) {
  return Export(error, [&] { return StringToPtr(RequireObject<Regex>(regex)->Pattern()); });
}
char* Regex_GroupNameFromNumber(TavixHandle regex, int32_t number, char** error) {
  return Export(error, [&] {
    const auto owner = RequireObject<Regex>(regex);
    const int32_t group = owner->Groups().FindNumber(number);
    return StringToPtr(group == RegexGroups::kNone ? u"" : owner->Groups().NameAt(group));
  });
}
int32_t Regex_GroupNumberFromName(TavixHandle regex, const char* name, char** error) {
  return Export(error, [&] {
    const auto owner = RequireObject<Regex>(regex);
    const int32_t group = owner->Groups().FindName(PtrToString(name));
    return group == RegexGroups::kNone ? -1 : owner->Groups().NumberAt(group);
  });
}
IntPtrArray Regex_GetGroupNames(TavixHandle regex, char** error) {
  return Export(error, [&] { return TextsToArray(RequireObject<Regex>(regex)->Groups().Names()); });
}

char* Regex_Escape(const char* text, char** error) {
  return Export(error, [&] { return StringToPtr(Regex::Escape(PtrToString(text))); });
}
char* Regex_Unescape(const char* text, char** error) {
  return Export(error, [&] { return StringToPtr(UnescapeRegex(PtrToString(text))); });
}
int32_t Regex_get_CacheSize(char** error) {
  return Export(error, [&] { return RegexCache::Capacity(); });
}
void Regex_set_CacheSize(int32_t capacity, char** error) {
  return Export(error, [&] { RegexCache::SetCapacity(capacity); });
}

// ---- Testing

uint8_t Regex_IsMatchI(TavixHandle regex, const char* input, char** error) {
  return Export(error, [&] { return RequireObject<Regex>(regex)->IsMatch(PtrToString(input)); });
}
uint8_t Regex_IsMatchIS(TavixHandle regex, const char* input, int32_t start, char** error) {
  return Export(error, [&] { return RequireObject<Regex>(regex)->IsMatch(PtrToString(input), start); });
}
uint8_t Regex_IsMatchIP(const char* input, const char* pattern, char** error) {
  return Export(error, [&] { return FromCache(pattern)->IsMatch(PtrToString(input)); });
}
uint8_t Regex_IsMatchIPO(const char* input, const char* pattern, int32_t options, char** error) {
  return Export(error, [&] { return FromCache(pattern, options)->IsMatch(PtrToString(input)); });
}
uint8_t Regex_IsMatch(const char* input, const char* pattern, int32_t options, TavixHandle timeout, char** error) {
  return Export(error, [&] { return FromCache(pattern, options, timeout)->IsMatch(PtrToString(input)); });
}

// ---- Finding one match

TavixHandle Regex_MatchI(TavixHandle regex, const char* input, char** error) {
  return Export(error, [&] { return ObjectToPtr(RequireObject<Regex>(regex)->FindMatch(PtrToString(input))); });
}
TavixHandle Regex_MatchIS(TavixHandle regex, const char* input, int32_t start, char** error) {
  return Export(error, [&] { return ObjectToPtr(RequireObject<Regex>(regex)->FindMatch(PtrToString(input), start)); });
}
TavixHandle Regex_MatchIBL(TavixHandle regex, const char* input, int32_t beginning, int32_t length, char** error) {
  return Export(error, [&] {
    return ObjectToPtr(RequireObject<Regex>(regex)->FindMatch(PtrToString(input), beginning, length));
  });
}
TavixHandle Regex_Match(const char* input, const char* pattern, int32_t options, char** error) {
  return Export(error, [&] { return ObjectToPtr(FromCache(pattern, options)->FindMatch(PtrToString(input))); });
}
TavixHandle Regex_MatchIP(TavixHandle regex, const char* input, const char* pattern, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return ObjectToPtr(FromCache(pattern)->FindMatch(PtrToString(input)));
  });
}
TavixHandle Regex_MatchIPOM(TavixHandle regex, const char* input, const char* pattern, int32_t options,
                            TavixHandle timeout, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return ObjectToPtr(FromCache(pattern, options, timeout)->FindMatch(PtrToString(input)));
  });
}

// ---- Finding all matches

TavixHandle Regex_MatchesI(TavixHandle regex, const char* input, char** error) {
  return Export(error, [&] { return ObjectToPtr(RequireObject<Regex>(regex)->FindMatches(PtrToString(input))); });
}
TavixHandle Regex_MatchesIS(TavixHandle regex, const char* input, int32_t start, char** error) {
  return Export(error,
                [&] { return ObjectToPtr(RequireObject<Regex>(regex)->FindMatches(PtrToString(input), start)); });
}
TavixHandle Regex_Matches(TavixHandle regex, const char* input, const char* pattern, int32_t options, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return ObjectToPtr(FromCache(pattern, options)->FindMatches(PtrToString(input)));
  });
}
TavixHandle Regex_MatchesIP(TavixHandle regex, const char* input, const char* pattern, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return ObjectToPtr(FromCache(pattern)->FindMatches(PtrToString(input)));
  });
}
TavixHandle Regex_MatchesIPOM(TavixHandle regex, const char* input, const char* pattern, int32_t options,
                              TavixHandle timeout, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return ObjectToPtr(FromCache(pattern, options, timeout)->FindMatches(PtrToString(input)));
  });
}

// ---- Replacing

char* Regex_ReplaceIR(TavixHandle regex, const char* input, const char* replacement, char** error) {
  return Export(error, [&] {
    return StringToPtr(RequireObject<Regex>(regex)->Replace(PtrToString(input), PtrToString(replacement)));
  });
}
char* Regex_ReplaceIRC(TavixHandle regex, const char* input, const char* replacement, int32_t count, char** error) {
  return Export(error, [&] {
    return StringToPtr(RequireObject<Regex>(regex)->Replace(PtrToString(input), PtrToString(replacement), count));
  });
}
char* Regex_ReplaceIRCS(TavixHandle regex, const char* input, const char* replacement, int32_t count, int32_t start,
                        char** error) {
  return Export(error, [&] {
    return StringToPtr(
        RequireObject<Regex>(regex)->Replace(PtrToString(input), PtrToString(replacement), count, start));
  });
}
char* Regex_Replace(const char* input, const char* pattern, const char* replacement, char** error) {
  return Export(error,
                [&] { return StringToPtr(FromCache(pattern)->Replace(PtrToString(input), PtrToString(replacement))); });
}
char* Regex_ReplaceIPRO(const char* input, const char* pattern, const char* replacement, int32_t options,
                        char** error) {
  return Export(error, [&] {
    return StringToPtr(FromCache(pattern, options)->Replace(PtrToString(input), PtrToString(replacement)));
  });
}
char* Regex_ReplaceIPROM(const char* input, const char* pattern, const char* replacement, int32_t options,
                         TavixHandle timeout, char** error) {
  return Export(error, [&] {
    return StringToPtr(FromCache(pattern, options, timeout)->Replace(PtrToString(input), PtrToString(replacement)));
  });
}
char* Regex_ReplaceIE(TavixHandle regex, const char* input, TavixHandle evaluator, char** error) {
  return Export(error, [&] {
    return StringToPtr(
        RequireObject<Regex>(regex)->Replace(PtrToString(input), *RequireObject<MatchEvaluator>(evaluator)));
  });
}
char* Regex_ReplaceIEC(TavixHandle regex, const char* input, TavixHandle evaluator, int32_t count, char** error) {
  return Export(error, [&] {
    return StringToPtr(
        RequireObject<Regex>(regex)->Replace(PtrToString(input), *RequireObject<MatchEvaluator>(evaluator), count));
  });
}
char* Regex_ReplaceIECS(TavixHandle regex, const char* input, TavixHandle evaluator, int32_t count, int32_t start,
                        char** error) {
  return Export(error, [&] {
    return StringToPtr(RequireObject<Regex>(regex)->Replace(PtrToString(input),
                                                            *RequireObject<MatchEvaluator>(evaluator), count, start));
  });
}
char* Regex_ReplaceIPE(TavixHandle regex, const char* input, const char* pattern, TavixHandle evaluator, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return StringToPtr(FromCache(pattern)->Replace(PtrToString(input), *RequireObject<MatchEvaluator>(evaluator)));
  });
}
char* Regex_ReplaceIPEO(TavixHandle regex, const char* input, const char* pattern, TavixHandle evaluator,
                        int32_t options, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return StringToPtr(
        FromCache(pattern, options)->Replace(PtrToString(input), *RequireObject<MatchEvaluator>(evaluator)));
  });
}
char* Regex_ReplaceIPEOM(TavixHandle regex, const char* input, const char* pattern, TavixHandle evaluator,
                         int32_t options, TavixHandle timeout, char** error) {
  return Export(error, [&] {
    TestUnused(regex);
    return StringToPtr(
        FromCache(pattern, options, timeout)->Replace(PtrToString(input), *RequireObject<MatchEvaluator>(evaluator)));
  });
}

// ---- Splitting

IntPtrArray Regex_SplitI(TavixHandle regex, const char* input, char** error) {
  return Export(error, [&] { return TextsToArray(RequireObject<Regex>(regex)->Split(PtrToString(input))); });
}
IntPtrArray Regex_SplitIC(TavixHandle regex, const char* input, int32_t count, char** error) {
  return Export(error, [&] { return TextsToArray(RequireObject<Regex>(regex)->Split(PtrToString(input), count)); });
}
IntPtrArray Regex_SplitICS(TavixHandle regex, const char* input, int32_t count, int32_t start, char** error) {
  return Export(error,
                [&] { return TextsToArray(RequireObject<Regex>(regex)->Split(PtrToString(input), count, start)); });
}
IntPtrArray Regex_Split(const char* input, const char* pattern, char** error) {
  return Export(error, [&] { return TextsToArray(FromCache(pattern)->Split(PtrToString(input))); });
}
IntPtrArray Regex_SplitIPO(const char* input, const char* pattern, int32_t options, char** error) {
  return Export(error, [&] { return TextsToArray(FromCache(pattern, options)->Split(PtrToString(input))); });
}
IntPtrArray Regex_SplitIPOM(const char* input, const char* pattern, int32_t options, TavixHandle timeout,
                            char** error) {
  return Export(error, [&] { return TextsToArray(FromCache(pattern, options, timeout)->Split(PtrToString(input))); });
}
