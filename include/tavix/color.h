/* Colours: alpha, red, green and blue of 8 bits each. */
#ifndef TAVIX_COLOR_H_
#define TAVIX_COLOR_H_

#include "tavix/tavix.h"

#ifdef __cplusplus
extern "C" {
#endif

/* No colour: transparent, and what 0 reads as. */
TAVIX_API TavixHandle Color_Empty(char** error);

/* 0xAARRGGBB. */
TAVIX_API TavixHandle Color_FromArgb(int32_t argb, char** error);

/* Each component from 0 to 255; the first outside fails and is named. */
TAVIX_API TavixHandle Color_FromArgbRGB(int32_t red, int32_t green, int32_t blue, char** error);
TAVIX_API TavixHandle Color_FromArgbARGB(int32_t alpha, int32_t red, int32_t green, int32_t blue, char** error);
TAVIX_API TavixHandle Color_FromArgbAB(int32_t alpha, TavixHandle base, char** error);

/* A known colour whatever the case of its name; any other text gives a transparent colour of that name. */
TAVIX_API TavixHandle Color_FromName(const char* name, char** error);

TAVIX_API uint8_t Color_get_A(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_R(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_G(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_B(TavixHandle color, char** error);
TAVIX_API int32_t Color_ToArgb(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_IsKnownColor(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_IsNamedColor(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_IsSystemColor(TavixHandle color, char** error);
TAVIX_API uint8_t Color_get_IsEmpty(TavixHandle color, char** error);
TAVIX_API char* Color_get_Name(TavixHandle color, char** error);
TAVIX_API char* Color_ToString(TavixHandle color, char** error);

/* Hue in degrees, the others from 0 to 1. */
TAVIX_API float Color_GetHue(TavixHandle color, char** error);
TAVIX_API float Color_GetSaturation(TavixHandle color, char** error);
TAVIX_API float Color_GetBrightness(TavixHandle color, char** error);

/* A named colour never equals one made of components. */
TAVIX_API uint8_t Color_op_Equality(TavixHandle left, TavixHandle right, char** error);
TAVIX_API uint8_t Color_op_Inequality(TavixHandle left, TavixHandle right, char** error);
TAVIX_API uint8_t Color_Equals(TavixHandle color, TavixHandle other, char** error);
TAVIX_API int32_t Color_GetHashCode(TavixHandle color, char** error);

/* The named colours. */
TAVIX_API TavixHandle Color_get_Transparent(char** error);
TAVIX_API TavixHandle Color_get_AliceBlue(char** error);
TAVIX_API TavixHandle Color_get_AntiqueWhite(char** error);
TAVIX_API TavixHandle Color_get_Aqua(char** error);
TAVIX_API TavixHandle Color_get_Aquamarine(char** error);
TAVIX_API TavixHandle Color_get_Azure(char** error);
TAVIX_API TavixHandle Color_get_Beige(char** error);
TAVIX_API TavixHandle Color_get_Bisque(char** error);
TAVIX_API TavixHandle Color_get_Black(char** error);
TAVIX_API TavixHandle Color_get_BlanchedAlmond(char** error);
TAVIX_API TavixHandle Color_get_Blue(char** error);
TAVIX_API TavixHandle Color_get_BlueViolet(char** error);
TAVIX_API TavixHandle Color_get_Brown(char** error);
TAVIX_API TavixHandle Color_get_BurlyWood(char** error);
TAVIX_API TavixHandle Color_get_CadetBlue(char** error);
TAVIX_API TavixHandle Color_get_Chartreuse(char** error);
TAVIX_API TavixHandle Color_get_Chocolate(char** error);
TAVIX_API TavixHandle Color_get_Coral(char** error);
TAVIX_API TavixHandle Color_get_CornflowerBlue(char** error);
TAVIX_API TavixHandle Color_get_Cornsilk(char** error);
TAVIX_API TavixHandle Color_get_Crimson(char** error);
TAVIX_API TavixHandle Color_get_Cyan(char** error);
TAVIX_API TavixHandle Color_get_DarkBlue(char** error);
TAVIX_API TavixHandle Color_get_DarkCyan(char** error);
TAVIX_API TavixHandle Color_get_DarkGoldenrod(char** error);
TAVIX_API TavixHandle Color_get_DarkGray(char** error);
TAVIX_API TavixHandle Color_get_DarkGreen(char** error);
TAVIX_API TavixHandle Color_get_DarkKhaki(char** error);
TAVIX_API TavixHandle Color_get_DarkMagenta(char** error);
TAVIX_API TavixHandle Color_get_DarkOliveGreen(char** error);
TAVIX_API TavixHandle Color_get_DarkOrange(char** error);
TAVIX_API TavixHandle Color_get_DarkOrchid(char** error);
TAVIX_API TavixHandle Color_get_DarkRed(char** error);
TAVIX_API TavixHandle Color_get_DarkSalmon(char** error);
TAVIX_API TavixHandle Color_get_DarkSeaGreen(char** error);
TAVIX_API TavixHandle Color_get_DarkSlateBlue(char** error);
TAVIX_API TavixHandle Color_get_DarkSlateGray(char** error);
TAVIX_API TavixHandle Color_get_DarkTurquoise(char** error);
TAVIX_API TavixHandle Color_get_DarkViolet(char** error);
TAVIX_API TavixHandle Color_get_DeepPink(char** error);
TAVIX_API TavixHandle Color_get_DeepSkyBlue(char** error);
TAVIX_API TavixHandle Color_get_DimGray(char** error);
TAVIX_API TavixHandle Color_get_DodgerBlue(char** error);
TAVIX_API TavixHandle Color_get_Firebrick(char** error);
TAVIX_API TavixHandle Color_get_FloralWhite(char** error);
TAVIX_API TavixHandle Color_get_ForestGreen(char** error);
TAVIX_API TavixHandle Color_get_Fuchsia(char** error);
TAVIX_API TavixHandle Color_get_Gainsboro(char** error);
TAVIX_API TavixHandle Color_get_GhostWhite(char** error);
TAVIX_API TavixHandle Color_get_Gold(char** error);
TAVIX_API TavixHandle Color_get_Goldenrod(char** error);
TAVIX_API TavixHandle Color_get_Gray(char** error);
TAVIX_API TavixHandle Color_get_Green(char** error);
TAVIX_API TavixHandle Color_get_GreenYellow(char** error);
TAVIX_API TavixHandle Color_get_Honeydew(char** error);
TAVIX_API TavixHandle Color_get_HotPink(char** error);
TAVIX_API TavixHandle Color_get_IndianRed(char** error);
TAVIX_API TavixHandle Color_get_Indigo(char** error);
TAVIX_API TavixHandle Color_get_Ivory(char** error);
TAVIX_API TavixHandle Color_get_Khaki(char** error);
TAVIX_API TavixHandle Color_get_Lavender(char** error);
TAVIX_API TavixHandle Color_get_LavenderBlush(char** error);
TAVIX_API TavixHandle Color_get_LawnGreen(char** error);
TAVIX_API TavixHandle Color_get_LemonChiffon(char** error);
TAVIX_API TavixHandle Color_get_LightBlue(char** error);
TAVIX_API TavixHandle Color_get_LightCoral(char** error);
TAVIX_API TavixHandle Color_get_LightCyan(char** error);
TAVIX_API TavixHandle Color_get_LightGoldenrodYellow(char** error);
TAVIX_API TavixHandle Color_get_LightGray(char** error);
TAVIX_API TavixHandle Color_get_LightGreen(char** error);
TAVIX_API TavixHandle Color_get_LightPink(char** error);
TAVIX_API TavixHandle Color_get_LightSalmon(char** error);
TAVIX_API TavixHandle Color_get_LightSeaGreen(char** error);
TAVIX_API TavixHandle Color_get_LightSkyBlue(char** error);
TAVIX_API TavixHandle Color_get_LightSlateGray(char** error);
TAVIX_API TavixHandle Color_get_LightSteelBlue(char** error);
TAVIX_API TavixHandle Color_get_LightYellow(char** error);
TAVIX_API TavixHandle Color_get_Lime(char** error);
TAVIX_API TavixHandle Color_get_LimeGreen(char** error);
TAVIX_API TavixHandle Color_get_Linen(char** error);
TAVIX_API TavixHandle Color_get_Magenta(char** error);
TAVIX_API TavixHandle Color_get_Maroon(char** error);
TAVIX_API TavixHandle Color_get_MediumAquamarine(char** error);
TAVIX_API TavixHandle Color_get_MediumBlue(char** error);
TAVIX_API TavixHandle Color_get_MediumOrchid(char** error);
TAVIX_API TavixHandle Color_get_MediumPurple(char** error);
TAVIX_API TavixHandle Color_get_MediumSeaGreen(char** error);
TAVIX_API TavixHandle Color_get_MediumSlateBlue(char** error);
TAVIX_API TavixHandle Color_get_MediumSpringGreen(char** error);
TAVIX_API TavixHandle Color_get_MediumTurquoise(char** error);
TAVIX_API TavixHandle Color_get_MediumVioletRed(char** error);
TAVIX_API TavixHandle Color_get_MidnightBlue(char** error);
TAVIX_API TavixHandle Color_get_MintCream(char** error);
TAVIX_API TavixHandle Color_get_MistyRose(char** error);
TAVIX_API TavixHandle Color_get_Moccasin(char** error);
TAVIX_API TavixHandle Color_get_NavajoWhite(char** error);
TAVIX_API TavixHandle Color_get_Navy(char** error);
TAVIX_API TavixHandle Color_get_OldLace(char** error);
TAVIX_API TavixHandle Color_get_Olive(char** error);
TAVIX_API TavixHandle Color_get_OliveDrab(char** error);
TAVIX_API TavixHandle Color_get_Orange(char** error);
TAVIX_API TavixHandle Color_get_OrangeRed(char** error);
TAVIX_API TavixHandle Color_get_Orchid(char** error);
TAVIX_API TavixHandle Color_get_PaleGoldenrod(char** error);
TAVIX_API TavixHandle Color_get_PaleGreen(char** error);
TAVIX_API TavixHandle Color_get_PaleTurquoise(char** error);
TAVIX_API TavixHandle Color_get_PaleVioletRed(char** error);
TAVIX_API TavixHandle Color_get_PapayaWhip(char** error);
TAVIX_API TavixHandle Color_get_PeachPuff(char** error);
TAVIX_API TavixHandle Color_get_Peru(char** error);
TAVIX_API TavixHandle Color_get_Pink(char** error);
TAVIX_API TavixHandle Color_get_Plum(char** error);
TAVIX_API TavixHandle Color_get_PowderBlue(char** error);
TAVIX_API TavixHandle Color_get_Purple(char** error);
TAVIX_API TavixHandle Color_get_Red(char** error);
TAVIX_API TavixHandle Color_get_RosyBrown(char** error);
TAVIX_API TavixHandle Color_get_RoyalBlue(char** error);
TAVIX_API TavixHandle Color_get_SaddleBrown(char** error);
TAVIX_API TavixHandle Color_get_Salmon(char** error);
TAVIX_API TavixHandle Color_get_SandyBrown(char** error);
TAVIX_API TavixHandle Color_get_SeaGreen(char** error);
TAVIX_API TavixHandle Color_get_SeaShell(char** error);
TAVIX_API TavixHandle Color_get_Sienna(char** error);
TAVIX_API TavixHandle Color_get_Silver(char** error);
TAVIX_API TavixHandle Color_get_SkyBlue(char** error);
TAVIX_API TavixHandle Color_get_SlateBlue(char** error);
TAVIX_API TavixHandle Color_get_SlateGray(char** error);
TAVIX_API TavixHandle Color_get_Snow(char** error);
TAVIX_API TavixHandle Color_get_SpringGreen(char** error);
TAVIX_API TavixHandle Color_get_SteelBlue(char** error);
TAVIX_API TavixHandle Color_get_Tan(char** error);
TAVIX_API TavixHandle Color_get_Teal(char** error);
TAVIX_API TavixHandle Color_get_Thistle(char** error);
TAVIX_API TavixHandle Color_get_Tomato(char** error);
TAVIX_API TavixHandle Color_get_Turquoise(char** error);
TAVIX_API TavixHandle Color_get_Violet(char** error);
TAVIX_API TavixHandle Color_get_Wheat(char** error);
TAVIX_API TavixHandle Color_get_White(char** error);
TAVIX_API TavixHandle Color_get_WhiteSmoke(char** error);
TAVIX_API TavixHandle Color_get_Yellow(char** error);
TAVIX_API TavixHandle Color_get_YellowGreen(char** error);

#ifdef __cplusplus
}
#endif

#endif
