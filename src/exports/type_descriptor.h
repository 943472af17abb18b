#pragma once

#include <typeindex>

namespace tavix {

// Names a kind of object where a function takes the kind itself as an argument.
struct TypeDescriptor {
  std::type_index Type;
};

}  // namespace tavix
