#include "readers/postal/postnet_decoder.h"

#include <algorithm>

#include "symbology/postnet_patterns.h"

namespace tavix {
namespace {

constexpr size_t kDigitBars = 5;

// `one` is the bar that the patterns show as 1.
std::optional<std::u16string> Decode(const BarText& bars, char one) {
  // Short and tall bars stand on one line: upside down some descend.
  if (bars.find_first_not_of("AT") != BarText::npos) return {};
  if (bars.size() < 2 + 2 * kDigitBars || bars.size() % kDigitBars != 2) return {};
  if (bars.front() != 'A' || bars.back() != 'A') return {};

  std::u16string digits;
  int sum = 0;
  for (size_t i = 1; i + 1 < bars.size(); i += kDigitBars) {
    std::string pattern;
    for (char bar : bars.substr(i, kDigitBars)) pattern += bar == one ? '1' : '0';
    const auto* found = std::ranges::find(kPostnetDigitBars, pattern);
    if (found == kPostnetDigitBars.end()) return {};
    const auto digit = found - kPostnetDigitBars.begin();
    digits += static_cast<char16_t>(u'0' + digit);
    sum += static_cast<int>(digit);
  }
  if (sum % 10 != 0) return {};
  return digits;
}

}  // namespace

std::optional<std::u16string> DecodePostnet(const BarText& bars) { return Decode(bars, 'A'); }
std::optional<std::u16string> DecodePlanet(const BarText& bars) { return Decode(bars, 'T'); }

}  // namespace tavix
