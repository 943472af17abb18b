#pragma once

#include <cstdint>
#include <string_view>

namespace tavix {

// A character set by the number that Windows gives it.
struct CodePage {
  int32_t Number;
  const char* Converter;    // see TextConverter
  const char* Name;         // as mails and web pages write it
  const char* Description;  // for people
  int32_t WindowsCodePage;  // the closest one that Windows programs use
  bool IsForWeb = false;    // whether browsers and mail programs know it

  bool IsUnicode() const { return WindowsCodePage == 1200; }
};

// Null for numbers and names that stand for none. Names are compared without regard to letter case.
// Older character sets are found only after EnsureRegistered, and then before the standard ones.
class CodePages {
 public:
  static const CodePage* Find(int32_t number);
  static const CodePage* Find(std::string_view name);

  // Makes the older character sets known, for the rest of the process.
  static void EnsureRegistered();
};

// The code page in which the strings of metafiles are written, by the character set of their font; `otherwise` for a
// character set that stands for none. Character set 0 is that of the user's language.
int32_t CodePageOfCharacterSet(int32_t character_set, int32_t otherwise);

}  // namespace tavix
