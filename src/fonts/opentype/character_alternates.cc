#include "fonts/opentype/character_alternates.h"

#include <unicode/ucnv.h>

#include <memory>
#include <new>
#include <unordered_map>

namespace tavix {

namespace {

using ByteMap = std::unordered_map<char32_t, char32_t>;

// The upper half of the code pages for which symbol fonts were made. Where both have a letter, the first one counts.
ByteMap ReadCodePages() {
  ByteMap bytes;
  for (const char* name : {"windows-1252", "windows-1255"}) {
    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<UConverter, decltype([](UConverter* converter) { ucnv_close(converter); })> converter(
        ucnv_open(name, &status));
    if (status == U_MEMORY_ALLOCATION_ERROR) throw std::bad_alloc();  // the next call tries again
    for (int byte = 0x80; byte <= 0xFF && U_SUCCESS(status); ++byte) {
      const char text[] = {static_cast<char>(byte)};
      UChar unit[2];
      const int length = ucnv_toUChars(converter.get(), unit, 2, text, 1, &status);
      if (length == 1 && unit[0] != 0xFFFD) bytes.try_emplace(unit[0], byte);
    }
  }
  return bytes;
}

}  // namespace

char32_t GetSimilarCharacter(char32_t code_point) {
  if (code_point >= 0x2000 && code_point <= 0x200A) return ' ';
  switch (code_point) {
    case 0xF0B7:  // bullet
      return 0x2022;
    case 0x22C3:  // union
      return 0x222A;
    case 0x22C5:  // dot operator
      return 0x2219;
    default:
      return 0;
  }
}

char32_t GetSymbolCode(char32_t code_point) {
  if (code_point < 0x100) return code_point;
  if (code_point >= 0xF020 && code_point <= 0xF0FF) return code_point - 0xF000;
  static const ByteMap bytes = ReadCodePages();
  const auto entry = bytes.find(code_point);
  return entry == bytes.end() ? 0 : entry->second;
}

}  // namespace tavix
