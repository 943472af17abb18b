/* Draws barcodes from settings. */
#ifndef TAVIX_BAR_CODE_GENERATOR_H_
#define TAVIX_BAR_CODE_GENERATOR_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A generator draws what its settings say at that moment: change them, and the next image is another. */
TAVIX_API TavixHandle BarCodeGenerator_CreateBarCodeGeneratorS(TavixHandle settings, char** error);

/* A PNG file. */
TAVIX_API IntPtrArray BarCodeGenerator_GenerateImageBytes(TavixHandle generator, char** error);

/* Raw pixels of an image of the given size, with the symbol as large as fits: 4 bytes each, red, green, blue, alpha,
 * premultiplied, rows from top to bottom without gaps.
 * The size (a Size) is in the unit of the settings. When that is pixels, a row has `width` of them; else width in
 * inches times DpiX, cut to a whole number. */
TAVIX_API IntPtrArray BarCodeGenerator_GenerateImageBytesB(TavixHandle generator, TavixHandle size, char** error);

/* Copies data, sizes and most options. Type, colours, fonts, logo and the caption below stay. The first argument plays
 * no part; 0 will do. */
TAVIX_API void BarCodeGenerator_CopySettings(TavixHandle unused, TavixHandle destination, TavixHandle source,
                                             char** error);

#ifdef __cplusplus
}
#endif

#endif
