#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

#include "readers/pdf417/pattern_likeness.h"

namespace tavix {

// Where the edges of a PDF417 guard lie behind its wide bar, in modules. That bar may be wider than what DarkPixels
// sees as one.
struct GuardShape {
  Guard Kind;
  int WideBar;
  int Count;
  std::array<int, 9> Edges;

  // Of edges of the same kind: their distance doesn't change when all bars are too wide.
  constexpr int Distance(int first, int last) const { return Edges[last] - Edges[first]; }
  constexpr int Modules() const { return Distance((Count - 1) % 2, Count - 1); }
};
inline constexpr std::array<GuardShape, 2> kGuardShapes = {{
    {Guard::Start, 8, 8, {0, 1, 2, 3, 4, 5, 6, 9}},
    {Guard::Stop, 7, 9, {0, 1, 2, 5, 6, 7, 8, 10, 11}},
}};

// The widths of modules that guards are looked for with, in pixels.
inline constexpr double kLeastModule = 1;
inline constexpr double kLeastAddressModule = 1.55;  // row addresses are harder to tell from noise
inline constexpr double kMostModule = 4.4;

// Marks the edges of a line of pixels at which guards may begin. Takes them all in one go and without a branch: in
// noise nearly everything looks like the beginning of a guard, and no test's outcome can be foreseen.
class GuardMarks {
 public:
  // Dark runs begin at even edges and end at odd ones.
  void SetLine(std::span<const int32_t> edges);

  // Sets the bit 2 * i at edges where the shape with the index i may begin, read to the right, and the next bit for the
  // same read to the left, whose last edge is the marked one.
  void MarkGuards();
  // Sets the bit 0 for row addresses read to the right, 1 for those read to the left. Only roughly tested.
  void MarkRowAddresses();

  // Calls `use(edge, bit)` for each bit that is set.
  template <typename Use>
  void ForEach(Use use) const {
    for (size_t i = 0; i < runs_; i += kTogether) {
      uint64_t marks;
      std::memcpy(&marks, marks_.data() + i, sizeof(marks));
      for (; marks != 0; marks &= marks - 1) {
        const int place = std::countr_zero(marks);
        const int bit = place % 16;
        use(2 * (static_cast<int>(i) + place / 16) + (light_bits_ >> bit & 1), bit);
      }
    }
  }

 private:
  static constexpr size_t kTogether = 4;

  // `test` gives the bits of a dark run and the light one behind it together, as no bit can be set at both: those in
  // `light_bits` belong to the light one.
  template <typename Test>
  void Mark(int light_bits, Test test);

  size_t runs_ = 0;  // dark ones
  int light_bits_ = 0;
  std::vector<int16_t> dark_;   // the widths of the dark runs
  std::vector<int16_t> light_;  // those of the light runs in front of them
  std::vector<int16_t> marks_;  // by dark run
};

}  // namespace tavix
