/* Rectangles: they cover the points from their left and top edge up to, but not including, the right and bottom one. */
#ifndef TAVIX_RECTANGLE_H_
#define TAVIX_RECTANGLE_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Rectangles with whole sides. */
TAVIX_API TavixHandle Rectangle_Create(char** error);
TAVIX_API TavixHandle Rectangle_CreateXYWH(int32_t x, int32_t y, int32_t width, int32_t height, char** error);
TAVIX_API TavixHandle Rectangle_CreateLS(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle Rectangle_FromLTRB(int32_t left, int32_t top, int32_t right, int32_t bottom, char** error);
TAVIX_API TavixHandle Rectangle_Empty(char** error);
TAVIX_API int32_t Rectangle_get_X(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Y(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Width(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Height(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Left(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Top(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Right(TavixHandle rectangle, char** error);
TAVIX_API int32_t Rectangle_get_Bottom(TavixHandle rectangle, char** error);
TAVIX_API TavixHandle Rectangle_set_X(TavixHandle rectangle, int32_t value, char** error);
TAVIX_API TavixHandle Rectangle_set_Y(TavixHandle rectangle, int32_t value, char** error);
TAVIX_API TavixHandle Rectangle_set_Width(TavixHandle rectangle, int32_t value, char** error);
TAVIX_API TavixHandle Rectangle_set_Height(TavixHandle rectangle, int32_t value, char** error);
TAVIX_API TavixHandle Rectangle_get_Location(TavixHandle rectangle, char** error);
TAVIX_API TavixHandle Rectangle_get_Size(TavixHandle rectangle, char** error);
TAVIX_API TavixHandle Rectangle_set_Size(TavixHandle rectangle, TavixHandle size, char** error);

/* True when position and size are all 0. */
TAVIX_API uint8_t Rectangle_get_IsEmpty(TavixHandle rectangle, char** error);

TAVIX_API char* Rectangle_ToString(TavixHandle rectangle, char** error);
TAVIX_API uint8_t Rectangle_Equals(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API int32_t Rectangle_GetHashCode(TavixHandle rectangle, char** error);
TAVIX_API uint8_t Rectangle_Contains(TavixHandle rectangle, int32_t x, int32_t y, char** error);
TAVIX_API uint8_t Rectangle_ContainsP(TavixHandle rectangle, TavixHandle point, char** error);
TAVIX_API uint8_t Rectangle_ContainsR(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API uint8_t Rectangle_IntersectsWith(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API TavixHandle Rectangle_IntersectAB(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle Rectangle_InflateRXY(TavixHandle rectangle, int32_t x, int32_t y, char** error);
TAVIX_API TavixHandle Rectangle_Union(TavixHandle a, TavixHandle b, char** error);

/* From a rectangle with fractions: to the nearest (halves to even), toward zero. */
TAVIX_API TavixHandle Rectangle_Round(TavixHandle rectangle_f, char** error);
TAVIX_API TavixHandle Rectangle_Truncate(TavixHandle rectangle_f, char** error);

/* The first handle plays no part in the result; 0 will do. */
TAVIX_API uint8_t Rectangle_op_Equality(TavixHandle unused, TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t Rectangle_op_Inequality(TavixHandle unused, TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle Rectangle_Ceiling(TavixHandle unused, TavixHandle rectangle_f, char** error);
TAVIX_API TavixHandle RectangleF_Union(TavixHandle unused, TavixHandle a, TavixHandle b, char** error);

/* Rectangles with fractions. */
TAVIX_API TavixHandle RectangleF_Create(char** error);
TAVIX_API TavixHandle RectangleF_CreateXYWH(float x, float y, float width, float height, char** error);
TAVIX_API TavixHandle RectangleF_CreateLS(TavixHandle point, TavixHandle size, char** error);
TAVIX_API TavixHandle RectangleF_FromLTRB(float left, float top, float right, float bottom, char** error);
TAVIX_API TavixHandle RectangleF_Empty(char** error);
TAVIX_API float RectangleF_get_X(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Y(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Width(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Height(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Left(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Top(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Right(TavixHandle rectangle, char** error);
TAVIX_API float RectangleF_get_Bottom(TavixHandle rectangle, char** error);
TAVIX_API TavixHandle RectangleF_set_X(TavixHandle rectangle, float value, char** error);
TAVIX_API TavixHandle RectangleF_set_Y(TavixHandle rectangle, float value, char** error);
TAVIX_API TavixHandle RectangleF_set_Width(TavixHandle rectangle, float value, char** error);
TAVIX_API TavixHandle RectangleF_set_Height(TavixHandle rectangle, float value, char** error);
TAVIX_API TavixHandle RectangleF_get_Location(TavixHandle rectangle, char** error);
TAVIX_API TavixHandle RectangleF_get_Size(TavixHandle rectangle, char** error);
TAVIX_API TavixHandle RectangleF_set_Size(TavixHandle rectangle, TavixHandle size, char** error);

/* True when the rectangle has no area. */
TAVIX_API uint8_t RectangleF_get_IsEmpty(TavixHandle rectangle, char** error);

TAVIX_API char* RectangleF_ToString(TavixHandle rectangle, char** error);
TAVIX_API uint8_t RectangleF_Equals(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API int32_t RectangleF_GetHashCode(TavixHandle rectangle, char** error);
TAVIX_API uint8_t RectangleF_Contains(TavixHandle rectangle, float x, float y, char** error);
TAVIX_API uint8_t RectangleF_ContainsP(TavixHandle rectangle, TavixHandle point, char** error);
TAVIX_API uint8_t RectangleF_ContainsR(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API uint8_t RectangleF_IntersectsWith(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API TavixHandle RectangleF_IntersectAB(TavixHandle a, TavixHandle b, char** error);
TAVIX_API TavixHandle RectangleF_InflateRXY(TavixHandle rectangle, float x, float y, char** error);

/* From a rectangle with whole sides. */
TAVIX_API TavixHandle RectangleF_op_Implicit(TavixHandle rectangle, char** error);

TAVIX_API TavixHandle RectangleF_set_Location(TavixHandle rectangle, TavixHandle point, char** error);
TAVIX_API uint8_t RectangleF_op_Equality(TavixHandle a, TavixHandle b, char** error);
TAVIX_API uint8_t RectangleF_op_Inequality(TavixHandle a, TavixHandle b, char** error);

/* These only test their handles: a rectangle behind a handle never changes. */
TAVIX_API void Rectangle_set_Location(TavixHandle rectangle, TavixHandle point, char** error);
TAVIX_API void Rectangle_Inflate(TavixHandle rectangle, int32_t x, int32_t y, char** error);
TAVIX_API void Rectangle_InflateS(TavixHandle rectangle, TavixHandle size, char** error);
TAVIX_API void Rectangle_Intersect(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API void Rectangle_Offset(TavixHandle rectangle, TavixHandle point, char** error);
TAVIX_API void Rectangle_OffsetXY(TavixHandle rectangle, int32_t x, int32_t y, char** error);
TAVIX_API void RectangleF_Inflate(TavixHandle rectangle, float x, float y, char** error);
TAVIX_API void RectangleF_InflateS(TavixHandle rectangle, TavixHandle size, char** error);
TAVIX_API void RectangleF_Intersect(TavixHandle rectangle, TavixHandle other, char** error);
TAVIX_API void RectangleF_Offset(TavixHandle rectangle, TavixHandle point, char** error);
TAVIX_API void RectangleF_OffsetXY(TavixHandle rectangle, float x, float y, char** error);

#ifdef __cplusplus
}
#endif

#endif
