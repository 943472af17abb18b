/* Points in the plane, as scan results hand out the corners of a symbol. */
#ifndef TAVIX_POINT_H_
#define TAVIX_POINT_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Points with whole coordinates. */
TAVIX_API TavixHandle Point_Create(char** error);
TAVIX_API TavixHandle Point_CreateXY(int32_t x, int32_t y, char** error);
TAVIX_API TavixHandle Point_Empty(char** error);
TAVIX_API int32_t Point_get_X(TavixHandle point, char** error);
TAVIX_API int32_t Point_get_Y(TavixHandle point, char** error);

/* New points: the value is added to the coordinate, not put in its place. */
TAVIX_API TavixHandle Point_set_X(TavixHandle point, int32_t value, char** error);
TAVIX_API TavixHandle Point_set_Y(TavixHandle point, int32_t value, char** error);

TAVIX_API uint8_t Point_get_IsEmpty(TavixHandle point, char** error);

/* The same point with fractions, and as a size. */
TAVIX_API TavixHandle Point_op_Implicit(TavixHandle point, char** error);
TAVIX_API TavixHandle Point_op_Explicit(TavixHandle point, char** error);

TAVIX_API TavixHandle Point_op_Addition(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle Point_Add(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle Point_op_Subtraction(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle Point_Subtract(TavixHandle point, TavixHandle size, char** error);
TAVIX_API uint8_t Point_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t Point_op_Inequality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API char* Point_ToString(TavixHandle point, char** error);
TAVIX_API uint8_t Point_Equals(TavixHandle point, TavixHandle other, char** error);
TAVIX_API int32_t Point_GetHashCode(TavixHandle point, char** error);

/* From a point with fractions: upward, to the nearest (halves to even), toward zero. */
TAVIX_API TavixHandle Point_Ceiling(TavixHandle point_f, char** error);
TAVIX_API TavixHandle Point_Round(TavixHandle point_f, char** error);
TAVIX_API TavixHandle Point_Truncate(TavixHandle point_f, char** error);

/* These only test their handles: a point behind a handle never changes. */
TAVIX_API void Point_Offset(TavixHandle point, int32_t dx, int32_t dy, char** error);
TAVIX_API void Point_OffsetP(TavixHandle point, TavixHandle offset, char** error);

/* Points with fractions. Setting a coordinate adds to it, as above. */
TAVIX_API TavixHandle PointF_Create(char** error);
TAVIX_API TavixHandle PointF_CreateXY(float x, float y, char** error);
TAVIX_API TavixHandle PointF_Empty(char** error);
TAVIX_API float PointF_get_X(TavixHandle point, char** error);
TAVIX_API float PointF_get_Y(TavixHandle point, char** error);
TAVIX_API TavixHandle PointF_set_X(TavixHandle point, float value, char** error);
TAVIX_API TavixHandle PointF_set_Y(TavixHandle point, float value, char** error);
TAVIX_API uint8_t PointF_get_IsEmpty(TavixHandle point, char** error);
TAVIX_API TavixHandle PointF_op_Addition(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle PointF_Add(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle PointF_op_Subtraction(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle PointF_Subtract(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle PointF_op_AdditionPS(TavixHandle point, TavixHandle size_f, char** error);
TAVIX_API TavixHandle PointF_AddPS(TavixHandle point, TavixHandle size_f, char** error);
TAVIX_API TavixHandle PointF_op_SubtractionPS(TavixHandle point, TavixHandle size_f, char** error);
TAVIX_API TavixHandle PointF_SubtractPS(TavixHandle point, TavixHandle size_f, char** error);
TAVIX_API uint8_t PointF_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t PointF_op_Inequality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API char* PointF_ToString(TavixHandle point, char** error);
TAVIX_API uint8_t PointF_Equals(TavixHandle point, TavixHandle other, char** error);
TAVIX_API int32_t PointF_GetHashCode(TavixHandle point, char** error);

#ifdef __cplusplus
}
#endif

#endif
