/* Encodings: texts as bytes of a character set, and bytes as texts.
 *
 * The standard encodings are there from the start: Unicode in its forms, ASCII and Latin-1. All others (Windows, DOS,
 * ISO, Mac, EBCDIC) are found once the process has made a BarcodeSettings or begun a scan. */
#ifndef TAVIX_ENCODING_H_
#define TAVIX_ENCODING_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* By the number of its Windows code page (0: the default), or by a name such as "utf-8" or "shift_jis". UTF-7 is not
 * handed out that way. */
TAVIX_API TavixHandle Encoding_GetEncoding(int32_t code_page, char** error);
TAVIX_API TavixHandle Encoding_GetEncodingN(const char* name, char** error);

/* Default is UTF-8 too, but for files without a byte-order mark, and so it does not equal UTF8. Conversions never write
 * such a mark. */
TAVIX_API TavixHandle Encoding_get_Default(char** error);
TAVIX_API TavixHandle Encoding_get_ASCII(char** error);
TAVIX_API TavixHandle Encoding_get_Unicode(char** error); /* UTF-16, low byte first */
TAVIX_API TavixHandle Encoding_get_BigEndianUnicode(char** error);
TAVIX_API TavixHandle Encoding_get_UTF7(char** error);
TAVIX_API TavixHandle Encoding_get_UTF8(char** error);
TAVIX_API TavixHandle Encoding_get_UTF32(char** error);

/* ---- Converting. What can't be converted is replaced: characters that the encoding lacks by "?", bytes that mean
 * nothing by U+FFFD. The address of the bytes must not be null, even for none. */

TAVIX_API char* Encoding_GetString(TavixHandle encoding, const void* bytes, int32_t byte_count, char** error);
TAVIX_API IntPtrArray Encoding_GetBytesS(TavixHandle encoding, const char* text, char** error);
TAVIX_API int32_t Encoding_GetByteCountS(TavixHandle encoding, const char* text, char** error);

/* From one encoding to another; the second one converts `count` bytes from `index` on. The result has no length: four
 * zero bytes stand behind it. Null when it is empty. */
TAVIX_API void* Encoding_Convert(TavixHandle source, TavixHandle destination, const void* bytes, int32_t byte_count,
                                 char** error);
TAVIX_API void* Encoding_ConvertSDBIC(TavixHandle source, TavixHandle destination, const void* bytes,
                                      int32_t byte_count, int32_t index, int32_t count, char** error);

/* Never less than what that many characters or bytes turn into. */
TAVIX_API int32_t Encoding_GetMaxByteCount(TavixHandle encoding, int32_t char_count, char** error);
TAVIX_API int32_t Encoding_GetMaxCharCount(TavixHandle encoding, int32_t byte_count, char** error);

/* ---- What an encoding is */

TAVIX_API int32_t Encoding_get_CodePage(TavixHandle encoding, char** error);
TAVIX_API int32_t Encoding_get_WindowsCodePage(TavixHandle encoding, char** error); /* the closest one of Windows */
TAVIX_API char* Encoding_get_EncodingName(TavixHandle encoding, char** error);      /* for people */
TAVIX_API char* Encoding_get_BodyName(TavixHandle encoding, char** error);          /* for mails and web pages */
TAVIX_API char* Encoding_get_HeaderName(TavixHandle encoding, char** error);
TAVIX_API char* Encoding_get_WebName(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_get_IsBrowserDisplay(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_get_IsBrowserSave(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_get_IsMailNewsDisplay(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_get_IsMailNewsSave(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_get_IsSingleByte(TavixHandle encoding, char** error);

/* Whether all decoded texts are in Unicode's normal form 1 (C), 2 (D), 5 (KC) or 6 (KD); without a form: C. */
TAVIX_API uint8_t Encoding_IsAlwaysNormalized(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_IsAlwaysNormalizedF(TavixHandle encoding, int32_t form, char** error);

/* The second handle may name anything, or nothing. */
TAVIX_API uint8_t Encoding_Equals(TavixHandle encoding, TavixHandle other, char** error);
TAVIX_API int32_t Encoding_GetHashCode(TavixHandle encoding, char** error);

/* ---- What replaces the rest. Only a clone takes another fallback, which may come from any encoding. */

TAVIX_API TavixHandle Encoding_Clone(TavixHandle encoding, char** error);
TAVIX_API uint8_t Encoding_get_IsReadOnly(TavixHandle encoding, char** error);
TAVIX_API TavixHandle Encoding_get_EncoderFallback(TavixHandle encoding, char** error);
TAVIX_API void Encoding_set_EncoderFallback(TavixHandle encoding, TavixHandle encoder_fallback, char** error);
TAVIX_API TavixHandle Encoding_get_DecoderFallback(TavixHandle encoding, char** error);
TAVIX_API void Encoding_set_DecoderFallback(TavixHandle encoding, TavixHandle decoder_fallback, char** error);

/* For texts that come in pieces; it is used by name (members.h), and so is what a fallback holds. */
TAVIX_API TavixHandle Encoding_GetDecoder(TavixHandle encoding, char** error);

#ifdef __cplusplus
}
#endif

#endif
