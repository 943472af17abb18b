/* Rows of bits, made of texts of "0" and "1". */
#ifndef TAVIX_BIT_ARRAY_HELPER_H_
#define TAVIX_BIT_ARRAY_HELPER_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

TAVIX_API TavixHandle BitArrayHelper_ToBitArray(const char* text, char** error);
TAVIX_API IntPtrArray BitArrayHelper_ToBitMatrix(const char* const* rows, int32_t count, char** error);

/* Take the first or last row out of an array of bit arrays behind one handle. No function makes such an array yet:
 * ToBitMatrix returns a handle for each row. */
TAVIX_API TavixHandle BitArrayHelper_PopFront(TavixHandle bit_arrays, char** error);
TAVIX_API TavixHandle BitArrayHelper_PopBack(TavixHandle bit_arrays, char** error);

#ifdef __cplusplus
}
#endif

#endif
