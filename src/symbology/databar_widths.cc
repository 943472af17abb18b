#include "symbology/databar_widths.h"

#include <array>

#include "base/exception.h"

namespace tavix {
namespace {

constexpr int kMaxHalfModules = 19;
constexpr int kMaxHalfElements = 7;

constexpr auto kBinomials = [] {
  std::array<std::array<int, kMaxHalfElements>, kMaxHalfModules> table{};
  for (int n = 0; n < kMaxHalfModules; ++n) {
    table[n][0] = 1;
    for (int k = 1; k < kMaxHalfElements && n > 0; ++k) table[n][k] = table[n - 1][k - 1] + table[n - 1][k];
  }
  return table;
}();

int Choose(int n, int k) { return n < 0 ? 0 : kBinomials[n][k]; }

// The number of ways to share out `modules` to some elements, 1 to `widest` to each: all ways, less those with a wider
// element. No half has room for two wider ones.
int CountSets(int modules, int elements, int widest) {
  return Choose(modules - 1, elements - 1) - elements * Choose(modules - widest - 1, elements - 1);
}

// The sets of one half that begin alike. They are counted, never listed.
class HalfSets {
 public:
  HalfSets(const DatabarHalf& half, int elements, bool needs_narrow)
      : modules_(half.Modules), elements_(elements), widest_(half.Widest), needs_narrow_(needs_narrow) {}

  // How many of them go on with this width.
  int CountWith(int width) const {
    if (width < 1 || width > widest_) return 0;
    const int modules = modules_ - width;
    const int elements = elements_ - 1;
    const int sets = CountSets(modules, elements, widest_);
    // Where no element is narrow, each has a module to spare.
    return needs_narrow_ && width > 1 ? sets - CountSets(modules - elements, elements, widest_ - 1) : sets;
  }

  void GoOnWith(int width) {
    modules_ -= width;
    --elements_;
    needs_narrow_ = needs_narrow_ && width > 1;
  }

  // The last width is what the others leave.
  bool IsAtLast() const { return elements_ == 1; }
  int LastWidth() const { return modules_; }

 private:
  int modules_;
  int elements_;
  int widest_;
  bool needs_narrow_;
};

// Both take every second width of a character.
void WriteHalf(HalfSets sets, int number, char* widths) {
  for (; !sets.IsAtLast(); widths += 2) {
    int width = 1;
    for (int count; (count = sets.CountWith(width)) <= number; ++width) number -= count;
    *widths = static_cast<char>('0' + width);
    sets.GoOnWith(width);
  }
  *widths = static_cast<char>('0' + sets.LastWidth());
}

// -1 when it is none of the sets.
int NumberOfHalf(HalfSets sets, const char* widths) {
  int number = 0;
  for (; !sets.IsAtLast(); widths += 2) {
    const int width = *widths - '0';
    if (sets.CountWith(width) == 0) return -1;
    for (int narrower = 1; narrower < width; ++narrower) number += sets.CountWith(narrower);
    sets.GoOnWith(width);
  }
  return sets.LastWidth() == *widths - '0' ? number : -1;
}

HalfSets SetsOf(const DatabarCharacterKind& kind, const DatabarCharacterGroup& group, int half) {
  return {group.Halves[half], kind.HalfElements, half == kind.NarrowHalf};
}

}  // namespace

std::string DatabarCharacterWidths(const DatabarCharacterKind& kind, int value) {
  const int fast = kind.FastHalf;
  const int slow = 1 - fast;
  for (const DatabarCharacterGroup& group : kind.Groups) {
    const int in_group = value - group.FirstValue;
    if (in_group < 0 || in_group >= group.Halves[0].Sets * group.Halves[1].Sets) continue;
    std::string widths(2 * kind.HalfElements, '0');
    WriteHalf(SetsOf(kind, group, fast), in_group % group.Halves[fast].Sets, &widths[fast]);
    WriteHalf(SetsOf(kind, group, slow), in_group / group.Halves[fast].Sets, &widths[slow]);
    return widths;
  }
  throw ArgumentOutOfRangeException("GS1 Databar has no character of value " + std::to_string(value) + ".");
}

int DatabarCharacterValue(const DatabarCharacterKind& kind, std::string_view widths) {
  if (widths.size() != size_t{2} * kind.HalfElements) return -1;
  const int fast = kind.FastHalf;
  const int slow = 1 - fast;
  int odd_modules = 0;
  for (size_t i = 0; i < widths.size(); i += 2) odd_modules += widths[i] - '0';
  for (const DatabarCharacterGroup& group : kind.Groups) {
    if (group.Halves[0].Modules != odd_modules) continue;
    const int fast_number = NumberOfHalf(SetsOf(kind, group, fast), &widths[fast]);
    if (fast_number < 0 || fast_number >= group.Halves[fast].Sets) continue;
    const int slow_number = NumberOfHalf(SetsOf(kind, group, slow), &widths[slow]);
    if (slow_number < 0 || slow_number >= group.Halves[slow].Sets) continue;
    return group.FirstValue + slow_number * group.Halves[fast].Sets + fast_number;
  }
  return -1;
}

std::string MirrorWidths(std::string_view widths) { return {widths.rbegin(), widths.rend()}; }

}  // namespace tavix
