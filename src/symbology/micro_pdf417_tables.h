#pragma once

#include <array>
#include <cstdint>

namespace tavix {

// MicroPDF417 has no guards: patterns of three bars and three spaces over 10 modules stand at both sides of each row,
// in wide symbols between the codewords too, and tell which row it is. Packed as in pdf417_patterns.h. From one row to
// the next only one edge moves, by one module; behind the last pattern comes the first again.
inline constexpr int kRowAddressCount = 52;
inline constexpr std::array<uint32_t, kRowAddressCount> kSideRowAddresses = {
    0x221311, 0x311311, 0x312211, 0x222211, 0x213211, 0x214111, 0x223111, 0x313111, 0x322111, 0x412111, 0x421111,
    0x331111, 0x241111, 0x232111, 0x231211, 0x321211, 0x411211, 0x411121, 0x411112, 0x321112, 0x312112, 0x311212,
    0x311221, 0x311131, 0x311122, 0x311113, 0x221113, 0x221122, 0x221131, 0x221221, 0x222121, 0x312121, 0x321121,
    0x231121, 0x231112, 0x222112, 0x213112, 0x212212, 0x212221, 0x212131, 0x212122, 0x212113, 0x211213, 0x211123,
    0x211132, 0x211141, 0x211231, 0x211222, 0x211312, 0x211321, 0x211411, 0x212311,
};
inline constexpr std::array<uint32_t, kRowAddressCount> kCenterRowAddresses = {
    0x112231, 0x121231, 0x122131, 0x131131, 0x131221, 0x132121, 0x141121, 0x141211, 0x142111, 0x133111, 0x132211,
    0x131311, 0x122311, 0x123211, 0x124111, 0x115111, 0x114211, 0x114121, 0x123121, 0x123112, 0x122212, 0x122221,
    0x121321, 0x121411, 0x112411, 0x113311, 0x113221, 0x113212, 0x113122, 0x122122, 0x131122, 0x131113, 0x122113,
    0x113113, 0x112213, 0x112222, 0x112312, 0x112321, 0x111421, 0x111331, 0x111322, 0x111232, 0x111223, 0x111133,
    0x111124, 0x111214, 0x112114, 0x121114, 0x121123, 0x121132, 0x112132, 0x112141,
};

struct MicroPdf417Size {
  int Columns;  // of codewords
  int Rows;
  int CheckCount;
  // The number of the first row's patterns, from 1; symbols with one or two columns have none in the center.
  int LeftAddress;
  int CenterAddress;
  int RightAddress;
};

inline constexpr MicroPdf417Size kMicroPdf417Sizes[] = {
    {1, 11, 7, 1, 0, 9},     {1, 14, 7, 8, 0, 8},     {1, 17, 7, 36, 0, 36},   {1, 20, 8, 19, 0, 19},
    {1, 24, 8, 9, 0, 17},    {1, 28, 8, 25, 0, 33},   {2, 8, 8, 1, 0, 1},      {2, 11, 9, 1, 0, 9},
    {2, 14, 9, 8, 0, 8},     {2, 17, 10, 36, 0, 36},  {2, 20, 11, 19, 0, 19},  {2, 23, 13, 9, 0, 17},
    {2, 26, 15, 27, 0, 35},  {3, 6, 12, 1, 1, 1},     {3, 8, 14, 7, 7, 7},     {3, 10, 16, 15, 15, 15},
    {3, 12, 18, 25, 25, 25}, {3, 15, 21, 37, 37, 37}, {3, 20, 26, 1, 17, 33},  {3, 26, 32, 1, 9, 17},
    {3, 32, 38, 21, 29, 37}, {3, 38, 44, 15, 31, 47}, {3, 44, 50, 1, 25, 49},  {4, 4, 8, 47, 19, 43},
    {4, 6, 12, 1, 1, 1},     {4, 8, 14, 7, 7, 7},     {4, 10, 16, 15, 15, 15}, {4, 12, 18, 25, 25, 25},
    {4, 15, 21, 37, 37, 37}, {4, 20, 26, 1, 17, 33},  {4, 26, 32, 1, 9, 17},   {4, 32, 38, 21, 29, 37},
    {4, 38, 44, 15, 31, 47}, {4, 44, 50, 1, 25, 49},
};

}  // namespace tavix
