#include "metafile/common/record_text_decoder.h"

#include <memory>

#include "base/code_page_table.h"
#include "base/text_converter.h"
#include "base/utf.h"

namespace tavix {
namespace {

constexpr int32_t kSymbolCharacterSet = 2;
constexpr int32_t kWesternCodePage = 1252;
constexpr char16_t kNoCharacter = 0xFFFF;

// Bytes that mean nothing become kNoCharacter.
std::u16string Decode(const char* converter, std::span<const uint8_t> bytes) {
  return TextConverter::Open(converter)->Decode({reinterpret_cast<const char*>(bytes.data()), bytes.size()},
                                                {&kNoCharacter, 1});
}

}  // namespace

RecordTextDecoder::RecordTextDecoder(int32_t character_set)
    : is_symbol_(character_set == kSymbolCharacterSet),
      converter_(CodePageOfCharacterSet(character_set, kWesternCodePage)->Converter) {}

std::u16string RecordTextDecoder::DecodePlain(std::span<const uint8_t> bytes) const {
  return Decode(converter_, bytes);
}

std::u16string RecordTextDecoder::DecodeText(std::span<const uint8_t> bytes) const {
  if (is_symbol_) {
    std::u16string text;
    for (uint8_t byte : bytes) text += static_cast<char16_t>(0xF000 + byte);
    return text;
  }
  std::u16string text = Decode(converter_, bytes);
  return text.find(kNoCharacter) == text.npos ? text : Decode("windows-1252", bytes);
}

std::vector<int> RecordTextDecoder::GetByteCounts(std::u16string_view text) const {
  std::vector<int> counts;
  const std::unique_ptr<TextConverter> converter = TextConverter::Open(converter_);
  for (size_t i = 0; i < text.size();) {
    const size_t start = i;
    NextCodePoint(text, i);
    counts.push_back(is_symbol_ ? 1 : static_cast<int>(converter->Encode(text.substr(start, i - start)).size()));
  }
  return counts;
}

}  // namespace tavix
