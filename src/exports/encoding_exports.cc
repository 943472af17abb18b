#include "base/encoding.h"
#include "exports/marshalling.h"
#include "tavix/encoding.h"

using namespace tavix;

namespace {

std::string_view BytesAt(const void* bytes, int32_t count) {
  if (!bytes) throw ArgumentNullException("The address of the bytes is null.");
  if (count < 0) throw ArgumentOutOfRangeException("The number of bytes, " + std::to_string(count) + ", is negative.");
  return {static_cast<const char*>(bytes), static_cast<size_t>(count)};
}

std::span<const uint8_t> Span(const std::string& bytes) {
  return {reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()};
}

void* Converted(TavixHandle source, TavixHandle destination, std::string_view bytes) {
  auto from = RequireObject<Encoding>(source), to = RequireObject<Encoding>(destination);
  std::string converted = to->GetBytes(from->GetString(bytes));
  if (converted.empty()) return nullptr;
  // Callers who look for the end find it, whatever the width of a character.
  converted.append(4, '\0');
  return ByteArrayToPtr(Span(converted));
}

}  // namespace

// What is asked of one encoding.
#define TAVIX_ENCODING_EXPORT(Type, name, expression)        \
  Type Encoding_##name(TavixHandle encoding, char** error) { \
    return Export(error, [&]() -> Type {                     \
      auto e = RequireObject<Encoding>(encoding);            \
      return expression;                                     \
    });                                                      \
  }

#define TAVIX_STANDARD_ENCODING(Name)                                    \
  TavixHandle Encoding_get_##Name(char** error) {                        \
    return Export(error, [&] { return ObjectToPtr(Encoding::Name()); }); \
  }
TAVIX_STANDARD_ENCODING(ASCII)
TAVIX_STANDARD_ENCODING(Default)
TAVIX_STANDARD_ENCODING(Unicode)
TAVIX_STANDARD_ENCODING(BigEndianUnicode)
TAVIX_STANDARD_ENCODING(UTF7)
TAVIX_STANDARD_ENCODING(UTF8)
TAVIX_STANDARD_ENCODING(UTF32)

TavixHandle Encoding_GetEncoding(int32_t code_page, char** error) {
  return Export(error, [&] { return ObjectToPtr(Encoding::GetEncoding(code_page)); });
}
TavixHandle Encoding_GetEncodingN(const char* name, char** error) {
  return Export(error, [&] { return ObjectToPtr(Encoding::GetEncoding(std::string_view(name ? name : ""))); });
}

char* Encoding_GetString(TavixHandle encoding, const void* bytes, int32_t byte_count, char** error) {
  return Export(error, [&] {
    std::string_view source = BytesAt(bytes, byte_count);
    return StringToPtr(RequireObject<Encoding>(encoding)->GetString(source));
  });
}
IntPtrArray Encoding_GetBytesS(TavixHandle encoding, const char* text, char** error) {
  return Export(error,
                [&] { return BytesToArray(Span(RequireObject<Encoding>(encoding)->GetBytes(PtrToString(text)))); });
}
int32_t Encoding_GetByteCountS(TavixHandle encoding, const char* text, char** error) {
  return Export(error, [&] {
    return static_cast<int32_t>(RequireObject<Encoding>(encoding)->GetBytes(PtrToString(text)).size());
  });
}
void* Encoding_Convert(TavixHandle source, TavixHandle destination, const void* bytes, int32_t byte_count,
                       char** error) {
  return Export(error, [&] { return Converted(source, destination, BytesAt(bytes, byte_count)); });
}
void* Encoding_ConvertSDBIC(TavixHandle source, TavixHandle destination, const void* bytes, int32_t byte_count,
                            int32_t index, int32_t count, char** error) {
  return Export(error, [&] {
    std::string_view all = BytesAt(bytes, byte_count);
    if (index < 0 || count < 0 || int64_t{index} + count > byte_count) {
      throw ArgumentOutOfRangeException("There are no " + std::to_string(count) + " bytes from " +
                                        std::to_string(index) + " on in " + std::to_string(byte_count) + ".");
    }
    return Converted(source, destination, all.substr(static_cast<size_t>(index), static_cast<size_t>(count)));
  });
}
int32_t Encoding_GetMaxByteCount(TavixHandle encoding, int32_t char_count, char** error) {
  return Export(error, [&] { return RequireObject<Encoding>(encoding)->GetMaxByteCount(char_count); });
}
int32_t Encoding_GetMaxCharCount(TavixHandle encoding, int32_t byte_count, char** error) {
  return Export(error, [&] { return RequireObject<Encoding>(encoding)->GetMaxCharCount(byte_count); });
}

TAVIX_ENCODING_EXPORT(int32_t, get_CodePage, e->CodePage().Number)
TAVIX_ENCODING_EXPORT(int32_t, get_WindowsCodePage, e->CodePage().WindowsCodePage)
TAVIX_ENCODING_EXPORT(char*, get_EncodingName, Utf8ToPtr(e->CodePage().Description))
TAVIX_ENCODING_EXPORT(char*, get_BodyName, Utf8ToPtr(e->CodePage().Name))
TAVIX_ENCODING_EXPORT(char*, get_HeaderName, Utf8ToPtr(e->CodePage().Name))
TAVIX_ENCODING_EXPORT(char*, get_WebName, Utf8ToPtr(e->CodePage().Name))
TAVIX_ENCODING_EXPORT(uint8_t, get_IsBrowserDisplay, e->CodePage().IsForWeb)
TAVIX_ENCODING_EXPORT(uint8_t, get_IsBrowserSave, e->CodePage().IsForWeb)
TAVIX_ENCODING_EXPORT(uint8_t, get_IsMailNewsDisplay, e->CodePage().IsForWeb)
TAVIX_ENCODING_EXPORT(uint8_t, get_IsMailNewsSave, e->CodePage().IsForWeb)
TAVIX_ENCODING_EXPORT(uint8_t, get_IsSingleByte, e->IsSingleByte())
TAVIX_ENCODING_EXPORT(uint8_t, get_IsReadOnly, e->IsReadOnly())
TAVIX_ENCODING_EXPORT(uint8_t, IsAlwaysNormalized, e->IsAlwaysNormalized(1))
TAVIX_ENCODING_EXPORT(int32_t, GetHashCode, e->Hash())
TAVIX_ENCODING_EXPORT(TavixHandle, Clone, ObjectToPtr(e->Clone()))
TAVIX_ENCODING_EXPORT(TavixHandle, get_EncoderFallback, ObjectToPtr(e->EncoderFallback()))
TAVIX_ENCODING_EXPORT(TavixHandle, get_DecoderFallback, ObjectToPtr(e->DecoderFallback()))
TAVIX_ENCODING_EXPORT(TavixHandle, GetDecoder, ObjectToPtr(std::make_shared<Decoder>(*e)))

uint8_t Encoding_IsAlwaysNormalizedF(TavixHandle encoding, int32_t form, char** error) {
  return Export(error, [&] { return RequireObject<Encoding>(encoding)->IsAlwaysNormalized(form); });
}
uint8_t Encoding_Equals(TavixHandle encoding, TavixHandle other, char** error) {
  return Export(error, [&] {
    auto e = RequireObject<Encoding>(encoding);
    return HandleTable::Instance().Names<Encoding>(other) && *e == *RequireObject<Encoding>(other);
  });
}
void Encoding_set_EncoderFallback(TavixHandle encoding, TavixHandle encoder_fallback, char** error) {
  Export(error, [&] {
    RequireObject<Encoding>(encoding)->SetEncoderFallback(PtrToObject<EncoderFallback>(encoder_fallback));
  });
}
void Encoding_set_DecoderFallback(TavixHandle encoding, TavixHandle decoder_fallback, char** error) {
  Export(error, [&] {
    RequireObject<Encoding>(encoding)->SetDecoderFallback(PtrToObject<DecoderFallback>(decoder_fallback));
  });
}
