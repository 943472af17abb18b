#include "base/int_list.h"

#include <algorithm>
#include <limits>
#include <string>

#include "base/exception.h"

namespace tavix::IntList {
namespace {

void RequireItems(std::span<const int32_t> list) {
  if (list.empty()) throw IndexOutOfRangeException("An empty list has no smallest or largest item.");
}

}  // namespace

int32_t Sum(std::span<const int32_t> list) {
  uint32_t sum = 0;  // wraps instead of overflowing
  for (int32_t item : list) sum += static_cast<uint32_t>(item);
  return static_cast<int32_t>(sum);
}

float Average(std::span<const int32_t> list) {
  return list.empty() ? 0 : static_cast<float>(Sum(list)) / static_cast<float>(list.size());
}

int32_t Min(std::span<const int32_t> list) {
  RequireItems(list);
  return *std::min_element(list.begin(), list.end());
}

int32_t Max(std::span<const int32_t> list) {
  RequireItems(list);
  return *std::max_element(list.begin(), list.end());
}

int32_t MaxNotAbove(std::span<const int32_t> list, int32_t bound) {
  RequireItems(list);
  int32_t largest = std::numeric_limits<int32_t>::min();
  for (int32_t item : list) {
    if (item <= bound) largest = std::max(largest, item);
  }
  return largest;
}

std::span<const int32_t> SubList(std::span<const int32_t> list, int a, int b) {
  auto [first, last] = std::minmax(a, b);
  if (first < 0 || last >= static_cast<int64_t>(list.size())) {
    throw IndexOutOfRangeException("The items " + std::to_string(first) + " to " + std::to_string(last) +
                                   " are not all among the " + std::to_string(list.size()) + " of the list.");
  }
  return list.subspan(first, last - first + 1);
}

int32_t SumRange(std::span<const int32_t> list, int a, int b) { return Sum(SubList(list, a, b)); }

}  // namespace tavix::IntList
