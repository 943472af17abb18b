#pragma once

#include <cstdint>

namespace tavix {

struct Size {
  int32_t Width = 0;
  int32_t Height = 0;

  friend bool operator==(const Size&, const Size&) = default;
};

struct SizeF {
  float Width = 0;
  float Height = 0;

  friend bool operator==(const SizeF&, const SizeF&) = default;
};

}  // namespace tavix
