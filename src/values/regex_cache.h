#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "values/regex.h"

namespace tavix {

// The patterns that were used last, compiled, for callers who pass them as texts every time. One for the process.
struct RegexCache {
  // From the cache, or new and then in it. Fails as Regex::Create does.
  static std::shared_ptr<Regex> Get(std::u16string_view pattern, int32_t options = 0,
                                    TimeSpan timeout = Regex::NoTimeout);

  // How many patterns are kept at most. ArgumentOutOfRangeException below 0.
  static int32_t Capacity();
  static void SetCapacity(int32_t capacity);
};

}  // namespace tavix
