#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "generator/symbology_factory.h"
#include "symbology/bar_code_type.h"

namespace tavix {

constexpr int kModule = 4;  // pixels

// The runs across one row of an encoder's pattern, with quiet zones of ten modules.
inline std::vector<int32_t> RowRuns(std::string_view row) {
  std::vector<int32_t> runs = {10 * kModule};
  bool is_bar = false;
  for (char element : row) {
    const int modules = element == '2' || element == '*' ? 3 : element == '3' ? 2 : 1;
    if (is_bar != (element == '1' || element == '2')) {
      runs.push_back(0);
      is_bar = !is_bar;
    }
    runs.back() += modules * kModule;
  }
  if (is_bar) runs.push_back(0);
  runs.back() += 10 * kModule;
  return runs;
}

inline std::string Draw(SymbologyType type, const std::u16string& text) {
  GeneratorContext context;
  context.SymbologyFlag = type;
  context.Data = text;
  return SymbologyFactory::Create(context)->Encode(text);
}

}  // namespace tavix
