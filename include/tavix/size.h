/* Widths and heights, as the generator takes the size of an image. */
#ifndef TAVIX_SIZE_H_
#define TAVIX_SIZE_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Whole widths and heights. */
TAVIX_API TavixHandle Size_Create(char** error);
TAVIX_API TavixHandle Size_CreateWH(int32_t width, int32_t height, char** error);
TAVIX_API TavixHandle Size_CreateS(TavixHandle size, char** error);
TAVIX_API TavixHandle Size_CreateP(TavixHandle point, char** error);
TAVIX_API TavixHandle Size_Empty(char** error);
TAVIX_API int32_t Size_get_Width(TavixHandle size, char** error);
TAVIX_API int32_t Size_get_Height(TavixHandle size, char** error);
TAVIX_API TavixHandle Size_set_Width(TavixHandle size, int32_t value, char** error);
TAVIX_API TavixHandle Size_set_Height(TavixHandle size, int32_t value, char** error);
TAVIX_API uint8_t Size_get_IsEmpty(TavixHandle size, char** error);

/* The same size with fractions, and as a point. */
TAVIX_API TavixHandle Size_op_Implicit(TavixHandle size, char** error);
TAVIX_API TavixHandle Size_op_Explicit(TavixHandle size, char** error);

TAVIX_API TavixHandle Size_op_Addition(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle Size_Add(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle Size_op_Subtraction(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle Size_Subtract(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t Size_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API char* Size_ToString(TavixHandle size, char** error);
TAVIX_API uint8_t Size_Equals(TavixHandle size, TavixHandle other, char** error);
TAVIX_API int32_t Size_GetHashCode(TavixHandle size, char** error);

/* From a size with fractions: upward, toward zero. */
TAVIX_API TavixHandle Size_Ceiling(TavixHandle size_f, char** error);
TAVIX_API TavixHandle Size_Truncate(TavixHandle size_f, char** error);

/* The first handle plays no part in the result; 0 will do. Round takes halves to even. */
TAVIX_API uint8_t Size_op_Inequality(TavixHandle unused, TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle Size_Round(TavixHandle unused, TavixHandle size_f, char** error);

/* Widths and heights with fractions. */
TAVIX_API TavixHandle SizeF_Create(char** error);
TAVIX_API TavixHandle SizeF_CreateWH(float width, float height, char** error);
TAVIX_API TavixHandle SizeF_CreateS(TavixHandle size, char** error);
TAVIX_API TavixHandle SizeF_CreateP(TavixHandle point_f, char** error);
TAVIX_API TavixHandle SizeF_Empty(char** error);
TAVIX_API float SizeF_get_Width(TavixHandle size, char** error);
TAVIX_API float SizeF_get_Height(TavixHandle size, char** error);
TAVIX_API TavixHandle SizeF_set_Width(TavixHandle size, float value, char** error);
TAVIX_API TavixHandle SizeF_set_Height(TavixHandle size, float value, char** error);
TAVIX_API uint8_t SizeF_get_IsEmpty(TavixHandle size, char** error);

/* The same as a point with fractions (twice), and cut to whole numbers. */
TAVIX_API TavixHandle SizeF_op_Explicit(TavixHandle size, char** error);
TAVIX_API TavixHandle SizeF_ToPointF(TavixHandle size, char** error);
TAVIX_API TavixHandle SizeF_ToSize(TavixHandle size, char** error);

TAVIX_API TavixHandle SizeF_op_Addition(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle SizeF_Add(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle SizeF_op_Subtraction(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle SizeF_Subtract(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t SizeF_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t SizeF_op_Inequality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API char* SizeF_ToString(TavixHandle size, char** error);
TAVIX_API uint8_t SizeF_Equals(TavixHandle size, TavixHandle other, char** error);
TAVIX_API int32_t SizeF_GetHashCode(TavixHandle size, char** error);

#ifdef __cplusplus
}
#endif

#endif
