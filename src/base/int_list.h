#pragma once

#include <cstdint>
#include <span>

namespace tavix {

// Figures of a list of integers, mostly the widths of bars and spaces. Ranges take two indexes in either order, both
// included, and throw IndexOutOfRangeException when one lies outside the list.
namespace IntList {

int32_t Sum(std::span<const int32_t> list);
float Average(std::span<const int32_t> list);  // 0 for an empty list
int32_t Min(std::span<const int32_t> list);    // IndexOutOfRangeException for an empty list, as Max
int32_t Max(std::span<const int32_t> list);
// The largest item that is not above a bound; the lowest number there is when all are. Fails for an empty list, too.
int32_t MaxNotAbove(std::span<const int32_t> list, int32_t bound);

// The items of a range, as long as the list itself lives.
std::span<const int32_t> SubList(std::span<const int32_t> list, int a, int b);
int32_t SumRange(std::span<const int32_t> list, int a, int b);

}  // namespace IntList
}  // namespace tavix
