#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace tavix {

// Element widths in modules, packed: four bits an element, the last element lowest, so that 0x31111136 reads as the
// widths 3, 1, 1, 1, 1, 1, 3, 6. Bars and spaces alternate, a bar first.

// The codewords of PDF417 and MicroPDF417: four bars and four spaces over 17 modules. Each value 0 to 928 has a pattern
// in each of the clusters 0, 3 and 6; kPdf417Patterns[cluster / 3][value]. The cluster changes from row to row.
extern const std::array<std::array<uint32_t, 929>, 3> kPdf417Patterns;

// What begins and ends each row of PDF417.
inline constexpr uint64_t kPdf417StartPattern = 0x81111113;
inline constexpr uint64_t kPdf417StopPattern = 0x711311121;

struct Pdf417Codeword {
  int Value;
  int Cluster;

  bool operator==(const Pdf417Codeword&) const = default;
};

// The codeword with exactly these packed widths.
std::optional<Pdf417Codeword> FindPdf417Codeword(uint64_t widths);

}  // namespace tavix
