#pragma once

// The known colours in the order of their numbers, from 1: system colours with their number in the user interface,
// web colours with their ARGB. Lists to be expanded, because each name is also the name of functions.

#define TAVIX_FIRST_SYSTEM_COLORS(X) \
  X(ActiveBorder, 10) X(ActiveCaption, 2) X(ActiveCaptionText, 9) X(AppWorkspace, 12) X(Control, 15) \
  X(ControlDark, 16) X(ControlDarkDark, 21) X(ControlLight, 22) X(ControlLightLight, 20) X(ControlText, 18) \
  X(Desktop, 1) X(GrayText, 17) X(Highlight, 13) X(HighlightText, 14) X(HotTrack, 26) X(InactiveBorder, 11) \
  X(InactiveCaption, 3) X(InactiveCaptionText, 19) X(Info, 24) X(InfoText, 23) X(Menu, 4) X(MenuText, 7) \
  X(ScrollBar, 0) X(Window, 5) X(WindowFrame, 6) X(WindowText, 8)

#define TAVIX_WEB_COLORS(X) \
  X(Transparent, 0x00FFFFFF) X(AliceBlue, 0xFFF0F8FF) X(AntiqueWhite, 0xFFFAEBD7) X(Aqua, 0xFF00FFFF) \
  X(Aquamarine, 0xFF7FFFD4) X(Azure, 0xFFF0FFFF) X(Beige, 0xFFF5F5DC) X(Bisque, 0xFFFFE4C4) X(Black, 0xFF000000) \
  X(BlanchedAlmond, 0xFFFFEBCD) X(Blue, 0xFF0000FF) X(BlueViolet, 0xFF8A2BE2) X(Brown, 0xFFA52A2A) \
  X(BurlyWood, 0xFFDEB887) X(CadetBlue, 0xFF5F9EA0) X(Chartreuse, 0xFF7FFF00) X(Chocolate, 0xFFD2691E) \
  X(Coral, 0xFFFF7F50) X(CornflowerBlue, 0xFF6495ED) X(Cornsilk, 0xFFFFF8DC) X(Crimson, 0xFFDC143C) \
  X(Cyan, 0xFF00FFFF) X(DarkBlue, 0xFF00008B) X(DarkCyan, 0xFF008B8B) X(DarkGoldenrod, 0xFFB8860B) \
  X(DarkGray, 0xFFA9A9A9) X(DarkGreen, 0xFF006400) X(DarkKhaki, 0xFFBDB76B) X(DarkMagenta, 0xFF8B008B) \
  X(DarkOliveGreen, 0xFF556B2F) X(DarkOrange, 0xFFFF8C00) X(DarkOrchid, 0xFF9932CC) X(DarkRed, 0xFF8B0000) \
  X(DarkSalmon, 0xFFE9967A) X(DarkSeaGreen, 0xFF8FBC8F) X(DarkSlateBlue, 0xFF483D8B) X(DarkSlateGray, 0xFF2F4F4F) \
  X(DarkTurquoise, 0xFF00CED1) X(DarkViolet, 0xFF9400D3) X(DeepPink, 0xFFFF1493) X(DeepSkyBlue, 0xFF00BFFF) \
  X(DimGray, 0xFF696969) X(DodgerBlue, 0xFF1E90FF) X(Firebrick, 0xFFB22222) X(FloralWhite, 0xFFFFFAF0) \
  X(ForestGreen, 0xFF228B22) X(Fuchsia, 0xFFFF00FF) X(Gainsboro, 0xFFDCDCDC) X(GhostWhite, 0xFFF8F8FF) \
  X(Gold, 0xFFFFD700) X(Goldenrod, 0xFFDAA520) X(Gray, 0xFF808080) X(Green, 0xFF008000) X(GreenYellow, 0xFFADFF2F) \
  X(Honeydew, 0xFFF0FFF0) X(HotPink, 0xFFFF69B4) X(IndianRed, 0xFFCD5C5C) X(Indigo, 0xFF4B0082) \
  X(Ivory, 0xFFFFFFF0) X(Khaki, 0xFFF0E68C) X(Lavender, 0xFFE6E6FA) X(LavenderBlush, 0xFFFFF0F5) \
  X(LawnGreen, 0xFF7CFC00) X(LemonChiffon, 0xFFFFFACD) X(LightBlue, 0xFFADD8E6) X(LightCoral, 0xFFF08080) \
  X(LightCyan, 0xFFE0FFFF) X(LightGoldenrodYellow, 0xFFFAFAD2) X(LightGray, 0xFFD3D3D3) X(LightGreen, 0xFF90EE90) \
  X(LightPink, 0xFFFFB6C1) X(LightSalmon, 0xFFFFA07A) X(LightSeaGreen, 0xFF20B2AA) X(LightSkyBlue, 0xFF87CEFA) \
  X(LightSlateGray, 0xFF778899) X(LightSteelBlue, 0xFFB0C4DE) X(LightYellow, 0xFFFFFFE0) X(Lime, 0xFF00FF00) \
  X(LimeGreen, 0xFF32CD32) X(Linen, 0xFFFAF0E6) X(Magenta, 0xFFFF00FF) X(Maroon, 0xFF800000) \
  X(MediumAquamarine, 0xFF66CDAA) X(MediumBlue, 0xFF0000CD) X(MediumOrchid, 0xFFBA55D3) \
  X(MediumPurple, 0xFF9370DB) X(MediumSeaGreen, 0xFF3CB371) X(MediumSlateBlue, 0xFF7B68EE) \
  X(MediumSpringGreen, 0xFF00FA9A) X(MediumTurquoise, 0xFF48D1CC) X(MediumVioletRed, 0xFFC71585) \
  X(MidnightBlue, 0xFF191970) X(MintCream, 0xFFF5FFFA) X(MistyRose, 0xFFFFE4E1) X(Moccasin, 0xFFFFE4B5) \
  X(NavajoWhite, 0xFFFFDEAD) X(Navy, 0xFF000080) X(OldLace, 0xFFFDF5E6) X(Olive, 0xFF808000) \
  X(OliveDrab, 0xFF6B8E23) X(Orange, 0xFFFFA500) X(OrangeRed, 0xFFFF4500) X(Orchid, 0xFFDA70D6) \
  X(PaleGoldenrod, 0xFFEEE8AA) X(PaleGreen, 0xFF98FB98) X(PaleTurquoise, 0xFFAFEEEE) X(PaleVioletRed, 0xFFDB7093) \
  X(PapayaWhip, 0xFFFFEFD5) X(PeachPuff, 0xFFFFDAB9) X(Peru, 0xFFCD853F) X(Pink, 0xFFFFC0CB) X(Plum, 0xFFDDA0DD) \
  X(PowderBlue, 0xFFB0E0E6) X(Purple, 0xFF800080) X(Red, 0xFFFF0000) X(RosyBrown, 0xFFBC8F8F) \
  X(RoyalBlue, 0xFF4169E1) X(SaddleBrown, 0xFF8B4513) X(Salmon, 0xFFFA8072) X(SandyBrown, 0xFFF4A460) \
  X(SeaGreen, 0xFF2E8B57) X(SeaShell, 0xFFFFF5EE) X(Sienna, 0xFFA0522D) X(Silver, 0xFFC0C0C0) \
  X(SkyBlue, 0xFF87CEEB) X(SlateBlue, 0xFF6A5ACD) X(SlateGray, 0xFF708090) X(Snow, 0xFFFFFAFA) \
  X(SpringGreen, 0xFF00FF7F) X(SteelBlue, 0xFF4682B4) X(Tan, 0xFFD2B48C) X(Teal, 0xFF008080) \
  X(Thistle, 0xFFD8BFD8) X(Tomato, 0xFFFF6347) X(Turquoise, 0xFF40E0D0) X(Violet, 0xFFEE82EE) X(Wheat, 0xFFF5DEB3) \
  X(White, 0xFFFFFFFF) X(WhiteSmoke, 0xFFF5F5F5) X(Yellow, 0xFFFFFF00) X(YellowGreen, 0xFF9ACD32)

#define TAVIX_LAST_SYSTEM_COLORS(X) \
  X(ButtonFace, 15) X(ButtonHighlight, 20) X(ButtonShadow, 16) X(GradientActiveCaption, 27) \
  X(GradientInactiveCaption, 28) X(MenuBar, 30) X(MenuHighlight, 29)

// Comes last and has no function of its own: RebeccaPurple.
#define TAVIX_LAST_WEB_COLORS(X) X(RebeccaPurple, 0xFF663399)
