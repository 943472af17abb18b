/* Finds and reads the barcodes in a picture.
 *
 * The picture is a file (PNG, JPEG, GIF, BMP, ICO, TIFF) or a stream that holds one. A picture without barcodes is no
 * failure; a file that is no picture is one.
 *
 * Type: one of the BarCodeType_ numbers in barcode_settings.h, except EAN128 and SingaporePost4State. A scan with a
 *   type finds symbols of that type alone; one for EAN14, SCC14, SSCC18 or SwissPostParcel also returns other texts in
 *   Code 128. A scan without one looks for all types but Micro QR, and for some that have no such number, GS1-128 among
 *   them.
 * Check sum: when include_check_sum is true, a text is followed by the check characters that belong to the symbol but
 *   not to its data, if it has any.
 * Streams are read from their start, by functions with a type from their position. The position stays.
 */
#ifndef TAVIX_BARCODE_SCANNER_H_
#define TAVIX_BARCODE_SCANNER_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The texts of all barcodes. */
TAVIX_API IntPtrArray BarcodeScanner_Scan(const char* path, int32_t type, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanF(const char* path, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanFI(const char* path, uint8_t include_check_sum, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanFBI(const char* path, int32_t type, uint8_t include_check_sum, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanS(TavixHandle stream, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanSI(TavixHandle stream, uint8_t include_check_sum, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanSBI(TavixHandle stream, int32_t type, uint8_t include_check_sum, char** error);

/* The text of one barcode; empty when there is none. */
TAVIX_API char* BarcodeScanner_ScanOne(const char* path, char** error);
TAVIX_API char* BarcodeScanner_ScanOneFI(const char* path, uint8_t include_check_sum, char** error);
TAVIX_API char* BarcodeScanner_ScanOneFBI(const char* path, int32_t type, uint8_t include_check_sum, char** error);
TAVIX_API char* BarcodeScanner_ScanOneS(TavixHandle stream, char** error);
TAVIX_API char* BarcodeScanner_ScanOneSI(TavixHandle stream, uint8_t include_check_sum, char** error);
TAVIX_API char* BarcodeScanner_ScanOneSBI(TavixHandle stream, int32_t type, uint8_t include_check_sum, char** error);

/* Handles of all barcodes, for the functions below. Type 0 looks for all types. */
TAVIX_API IntPtrArray BarcodeScanner_ScanInfo(const char* path, char** error);
TAVIX_API IntPtrArray BarcodeScanner_ScanInfoFB(const char* path, int32_t type, char** error);

/* The text of a barcode. Bytes of a matrix symbol stand in it one character each. In a GS1 DataMatrix symbol <FNC1>
 * stands in front of the first element, and behind each element that has no fixed length and is not the last. */
TAVIX_API char* BarcodeInfo_get_DataString(TavixHandle info, char** error);
TAVIX_API void BarcodeInfo_set_DataString(TavixHandle info, const char* text, char** error);

/* The type that was read, as one bit of 64; other numbers than those above. QR Code is 1 << 32. The bits, by eights:
 * - 0: Codabar, Code11, Code39Standard, Code39Extended, Code93Standard, Code93Extended, Code128, GS1Code128
 * - 8: EAN8, EAN13, EAN14, SCC14, SSCC18, UPCA, UPCE, ISBN
 * - 16: Standard2of5, Interleaved2of5, Matrix2of5, ItalianPost25, IATA2of5, ITF14, ITF6, MSI
 * - 24: VIN, DeutschePostIdentcode, DeutschePostLeitcode, OPC, PZN, Pharmacode, DataMatrix, GS1DataMatrix
 * - 32: QR, Aztec, Pdf417, MacroPdf417, MicroPdf417, AustraliaPost, Postnet, Planet
 * - 40: OneCode, RM4SCC, DatabarOmniDirectional, DatabarTruncated, DatabarLimited, DatabarExpanded, PatchCode, ISSN
 * - 48: ISMN, Supplement, AustralianPosteParcel, SwissPostParcel, Code16K, MicroQR */
TAVIX_API int64_t BarcodeInfo_get_BarCodeReadType(TavixHandle info, char** error);
TAVIX_API void BarcodeInfo_set_BarCodeReadType(TavixHandle info, int32_t value, char** error);

/* Handles of the four corners in pixels, as points: top left, top right, bottom right, bottom left of the symbol. None
 * when its place is not known. */
TAVIX_API IntPtrArray BarcodeInfo_get_Vertexes(TavixHandle info, char** error);

/* The check characters that belong to the symbol but not to its data. Fails when there are none. */
TAVIX_API char* BarcodeInfo_checkSum(TavixHandle info, char** error);

/* Text, type and corners, for people. Fails when the corners are not known. */
TAVIX_API char* BarcodeInfo_ToString(TavixHandle info, char** error);

#ifdef __cplusplus
}
#endif

#endif
