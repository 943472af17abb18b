#pragma once

#include <array>

namespace tavix {

// One of the 30 sizes of Data Matrix (ECC 200).
//
// The symbol's codewords, data first, are dealt to its blocks in turn: codeword i belongs to block i modulo Blocks.
// Each block is a Reed-Solomon code of its own.
struct DataMatrixSize {
  int Rows;
  int Columns;
  // Data modules of one region. Finder and timing lines, one module wide, surround each region.
  int RegionRows;
  int RegionColumns;
  int DataCodewords;
  int CheckCodewords;  // of all blocks together
  int Blocks;

  // The area that all regions make together when their finder and timing lines are left out.
  constexpr int DataRows() const { return Rows / (RegionRows + 2) * RegionRows; }
  constexpr int DataColumns() const { return Columns / (RegionColumns + 2) * RegionColumns; }

  constexpr int TotalCodewords() const { return DataCodewords + CheckCodewords; }
};

// The squares by size, then the rectangles.
inline constexpr int kDataMatrixSquares = 24;
inline constexpr std::array<DataMatrixSize, 30> kDataMatrixSizes = {{
    {10, 10, 8, 8, 3, 5, 1},          {12, 12, 10, 10, 5, 7, 1},        {14, 14, 12, 12, 8, 10, 1},
    {16, 16, 14, 14, 12, 12, 1},      {18, 18, 16, 16, 18, 14, 1},      {20, 20, 18, 18, 22, 18, 1},
    {22, 22, 20, 20, 30, 20, 1},      {24, 24, 22, 22, 36, 24, 1},      {26, 26, 24, 24, 44, 28, 1},
    {32, 32, 14, 14, 62, 36, 1},      {36, 36, 16, 16, 86, 42, 1},      {40, 40, 18, 18, 114, 48, 1},
    {44, 44, 20, 20, 144, 56, 1},     {48, 48, 22, 22, 174, 68, 1},     {52, 52, 24, 24, 204, 84, 2},
    {64, 64, 14, 14, 280, 112, 2},    {72, 72, 16, 16, 368, 144, 4},    {80, 80, 18, 18, 456, 192, 4},
    {88, 88, 20, 20, 576, 224, 4},    {96, 96, 22, 22, 696, 272, 4},    {104, 104, 24, 24, 816, 336, 6},
    {120, 120, 18, 18, 1050, 408, 6}, {132, 132, 20, 20, 1304, 496, 8}, {144, 144, 22, 22, 1558, 620, 10},
    {8, 18, 6, 16, 5, 7, 1},          {8, 32, 6, 14, 10, 11, 1},        {12, 26, 10, 24, 16, 14, 1},
    {12, 36, 10, 16, 22, 18, 1},      {16, 36, 14, 16, 32, 24, 1},      {16, 48, 14, 22, 49, 28, 1},
}};

// Null when there is no such size. Rows and columns cannot be exchanged.
constexpr const DataMatrixSize* FindDataMatrixSize(int rows, int columns) {
  for (const DataMatrixSize& size : kDataMatrixSizes) {
    if (size.Rows == rows && size.Columns == columns) return &size;
  }
  return nullptr;
}

}  // namespace tavix
