#pragma once

#include <array>
#include <vector>

#include "base/point.h"

namespace tavix {

// What each module of a QR Code or Micro QR symbol is for. A module's X is its column, Y its row, from 0 at the top
// left.

// The modules that carry the codewords, in the order of their bits: the first codeword first, its highest bit first. Up
// to 7 modules at the end belong to no codeword.
std::vector<Point> QrDataModules(int version);
std::vector<Point> MicroQrDataModules(int version);

// Whether a data module is drawn inverted. Masks are 0 to 7.
constexpr bool QrMaskInverts(int mask, int x, int y) {
  switch (mask) {
    case 0:
      return (x + y) % 2 == 0;
    case 1:
      return y % 2 == 0;
    case 2:
      return x % 3 == 0;
    case 3:
      return (x + y) % 3 == 0;
    case 4:
      return (x / 3 + y / 2) % 2 == 0;
    case 5:
      return x * y % 6 == 0;
    case 6:
      return (x * y % 2 + x * y % 3) % 2 == 0;
    default:
      return ((x + y) % 2 + x * y % 3) % 2 == 0;
  }
}
// Micro QR uses four of these masks, numbered anew.
inline constexpr std::array<int, 4> kMicroQrMasks = {1, 4, 6, 7};

// The modules of the information words, highest bit first. Each word stands twice in a QR Code symbol: the format
// around the finder at the top left, and in two parts beside the other finders; the version beside these finders.
//
// `side` is that of the symbol. With side 11 the places are those inside an 11 x 11 cutting of the corner.
std::array<Point, 15> QrFormatModulesAtTopLeft();
std::array<Point, 15> QrFormatModulesAtOtherFinders(int side);  // 7 at the bottom left, then 8 at the top right
std::array<Point, 18> QrVersionModulesAtTopRight(int side);
std::array<Point, 18> QrVersionModulesAtBottomLeft(int side);
std::array<Point, 15> MicroQrFormatModules();

// The dark modules of all that every symbol of a version shows: finder, timing and alignment patterns, and the version.
// What is neither among them nor a data module nor one of the format is light.
std::vector<Point> QrDarkPatternModules(int version);

// The centers of the alignment patterns, 5 x 5 modules each. None in version 1.
std::vector<Point> QrAlignmentPatterns(int version);

}  // namespace tavix
