#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tavix {

// Which culture a name or number means, by the locales that ICU has.
struct CultureName {
  std::string Name;           // "de-DE"; empty for the invariant culture
  std::string SortName;       // the same, with the sort order where it is a special one: "de-DE_phoneb"
  std::string Locale = "en";  // ICU's name for it; the invariant culture speaks English

  bool IsInvariant() const { return Name.empty(); }
  // A language without a region.
  bool IsNeutral() const;
  // The number that Windows gave it; kCustomCultureId for those without one.
  int32_t Id() const;
  // The culture without its region, then without its script; at last the invariant one.
  CultureName Parent() const;
  // That of the region where most people speak the language, for a neutral one.
  CultureName Specific() const;
};

constexpr int32_t kInvariantCultureId = 127;
constexpr int32_t kCustomCultureId = 4096;

// None for a name or number that no culture has. Letter case does not count.
std::optional<CultureName> FindCultureName(std::string_view name);
std::optional<CultureName> FindCultureName(int32_t id);

// Names in the one form in which they are compared: A to Z made small.
std::string LowerCase(std::string_view name);

// All but the invariant one.
std::vector<CultureName> AllCultureNames();

}  // namespace tavix
