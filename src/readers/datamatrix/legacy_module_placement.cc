#include "readers/datamatrix/legacy_module_placement.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace tavix {

std::vector<int> LegacyBitNumbers(int side) {
  // The numbers below `side` in the order of their mirrored binary digits, and where each stands in it.
  std::vector<int> order;
  std::vector<int> places(side);
  const int digits = std::bit_width(static_cast<unsigned>(side - 1));
  for (int i = 0; i < 1 << digits; ++i) {
    int mirrored = 0;
    for (int digit = 0; digit < digits; ++digit) mirrored |= (i >> digit & 1) << (digits - 1 - digit);
    if (mirrored >= side) continue;
    places[mirrored] = static_cast<int>(order.size());
    order.push_back(mirrored);
  }

  std::vector<int> numbers;
  numbers.reserve(static_cast<size_t>(side) * side);
  for (int y = side - 1; y >= 0; --y) {  // from the bottom
    for (int x = 0; x < side; ++x) numbers.push_back(side * order[(x - 2 * y + 2 * side) % side] + places[y]);
  }
  // The first bits lie in the corners.
  auto move = [&](int number, size_t corner) {
    std::swap(*std::find(numbers.begin(), numbers.end(), number), numbers[corner]);
  };
  move(1, side - 1);
  move(2, 0);
  move(3, numbers.size() - 1);
  return numbers;
}

}  // namespace tavix
