#include "base/user_locale.h"

#include <algorithm>
#include <cstdlib>

namespace tavix {

std::string UserLocale(const char* category) {
  for (const char* variable : {"LC_ALL", category, "LANG"}) {
    const char* value = std::getenv(variable);
    if (!value || !*value) continue;
    std::string name = value;  // "de_DE.UTF-8"
    name.resize(std::min(name.find_first_of(".@"), name.size()));
    std::replace(name.begin(), name.end(), '_', '-');
    return name == "C" || name == "POSIX" ? "" : name;
  }
  return "";
}

}  // namespace tavix
