#pragma once

#include <array>
#include <vector>

#include "readers/qr/finder_pattern.h"

namespace tavix {

// Three finder patterns that may be those of one QR Code symbol, turned so that Across runs along its rows and Down
// along its columns.
struct FinderTriple {
  FinderPattern TopLeft;
  FinderPattern TopRight;
  FinderPattern BottomLeft;
  double Side;                 // of the symbol in modules, estimated
  double Rank;                 // less for small symbols, and for those with equal sides
  std::array<int, 3> Finders;  // their indexes
};

// All triples that lie like those of a symbol, also one seen from the side. Small symbols with equal sides come first:
// the patterns of neighbouring symbols form others as well.
std::vector<FinderTriple> FindTriples(const std::vector<FinderPattern>& finders);

// A triple of which one pattern was not found. It stands where the other two let expect it, a few modules off.
struct IncompleteTriple {
  FinderTriple Triple;
  FinderPattern FinderTriple::*Missing;
};

// All ways in which two patterns that are not used yet may belong to a symbol, small symbols first.
std::vector<IncompleteTriple> FindIncompleteTriples(const std::vector<FinderPattern>& finders,
                                                    const std::vector<bool>& is_used);

}  // namespace tavix
