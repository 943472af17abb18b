#include "metafile/common/record_text_decoder.h"

#include <unicode/ucnv.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>

#include "base/exception.h"
#include "base/utf.h"

namespace tavix {
namespace {

constexpr int32_t kSymbolCharacterSet = 2;
constexpr const char* kWestern = "windows-1252";

const char* ConverterOf(int32_t character_set) {
  struct Row {
    int32_t CharacterSet;
    const char* Converter;
  };
  static constexpr Row kRows[] = {
      {77, "macintosh"},
      {78, "windows-932"},
      {79, "windows-949"},
      {80, "windows-936"},
      {81, "windows-950"},
      {83, "windows-1255"},
      {84, "windows-1256"},
      {85, "x-mac-greek"},
      {86, "x-mac-turkish"},
      {87, "windows-874"},
      {88, "x-mac-centraleurroman"},
      {89, "x-mac-cyrillic"},
      {128, "windows-932"},
      {129, "windows-949"},
      {134, "windows-936"},
      {136, "windows-950"},
      {161, "windows-1253"},
      {162, "windows-1254"},
      {163, "windows-1258"},
      {177, "windows-1255"},
      {178, "windows-1256"},
      {186, "windows-1257"},
      {204, "windows-1251"},
      {222, "windows-874"},
      {238, "windows-1250"},
      {254, "ibm-437"},
      {255, "ibm-850"},
  };
  const Row* row = std::ranges::find(kRows, character_set, &Row::CharacterSet);
  return row == std::end(kRows) ? kWestern : row->Converter;
}

using Converter = std::unique_ptr<UConverter, void (*)(UConverter*)>;

Converter Open(const char* name) {
  UErrorCode status = U_ZERO_ERROR;
  Converter converter(ucnv_open(name, &status), ucnv_close);
  if (U_FAILURE(status)) throw NotSupportedException(std::string("The character set ") + name + " is missing.");
  return converter;
}

// Absent when `is_strict` and some bytes mean nothing.
std::optional<std::u16string> Decode(const char* name, std::span<const uint8_t> bytes, bool is_strict) {
  UErrorCode status = U_ZERO_ERROR;
  Converter converter = Open(name);
  if (is_strict) ucnv_setToUCallBack(converter.get(), UCNV_TO_U_CALLBACK_STOP, nullptr, nullptr, nullptr, &status);
  std::u16string text(bytes.size() + 1, u'\0');  // no byte gives more than one unit
  int32_t length =
      ucnv_toUChars(converter.get(), text.data(), static_cast<int32_t>(text.size()),
                    reinterpret_cast<const char*>(bytes.data()), static_cast<int32_t>(bytes.size()), &status);
  if (U_FAILURE(status)) return {};
  text.resize(length);
  return text;
}

}  // namespace

RecordTextDecoder::RecordTextDecoder(int32_t character_set)
    : is_symbol_(character_set == kSymbolCharacterSet), converter_(ConverterOf(character_set)) {}

std::u16string RecordTextDecoder::DecodePlain(std::span<const uint8_t> bytes) const {
  return Decode(converter_, bytes, false).value_or(u"");
}

std::u16string RecordTextDecoder::DecodeText(std::span<const uint8_t> bytes) const {
  if (is_symbol_) {
    std::u16string text;
    for (uint8_t byte : bytes) text += static_cast<char16_t>(0xF000 + byte);
    return text;
  }
  if (auto text = Decode(converter_, bytes, true)) return *text;
  return Decode(kWestern, bytes, false).value_or(u"");
}

std::vector<int> RecordTextDecoder::GetByteCounts(std::u16string_view text) const {
  std::vector<int> counts;
  Converter converter = Open(converter_);
  for (size_t i = 0; i < text.size();) {
    size_t start = i;
    NextCodePoint(text, i);
    char bytes[16];
    UErrorCode status = U_ZERO_ERROR;
    int count = ucnv_fromUChars(converter.get(), bytes, sizeof bytes, text.data() + start,
                                static_cast<int32_t>(i - start), &status);
    counts.push_back(is_symbol_ || U_FAILURE(status) ? 1 : count);
  }
  return counts;
}

}  // namespace tavix
