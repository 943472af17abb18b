/* Draws barcodes from settings. */
#ifndef TAVIX_BAR_CODE_GENERATOR_H_
#define TAVIX_BAR_CODE_GENERATOR_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Reads the settings afresh for each image. */
TAVIX_API TavixHandle BarCodeGenerator_CreateBarCodeGeneratorS(TavixHandle settings, char** error);

/* A PNG file. */
TAVIX_API IntPtrArray BarCodeGenerator_GenerateImageBytes(TavixHandle generator, char** error);

/* Raw pixels of an image of the given size, in the unit of the settings: 4 bytes each, red, green, blue, alpha,
 * premultiplied, rows from top to bottom without gaps. */
TAVIX_API IntPtrArray BarCodeGenerator_GenerateImageBytesB(TavixHandle generator, TavixHandle size, char** error);

/* The first argument plays no part; 0 will do. */
TAVIX_API void BarCodeGenerator_CopySettings(TavixHandle unused, TavixHandle destination, TavixHandle source,
                                             char** error);

#ifdef __cplusplus
}
#endif

#endif
