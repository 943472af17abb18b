#include "readers/postal/royal_mail_decoder.h"

#include <algorithm>

#include "symbology/check_digits.h"
#include "symbology/royal_mail_patterns.h"

namespace tavix {
namespace {

constexpr size_t kCharacterBars = 4;

}  // namespace

std::optional<std::u16string> DecodeRoyalMail(const BarText& bars) {
  if (bars.size() < 2 + 2 * kCharacterBars || bars.size() % kCharacterBars != 2) return {};
  // Upside down the start and stop bars are others. Without them it would read as another text with a right check
  // character.
  if (bars.front() != 'A' || bars.back() != 'F') return {};
  std::u16string text;
  for (size_t i = 1; i + 1 < bars.size(); i += kCharacterBars) {
    const auto character = std::ranges::find_if(kRoyalMailBars, [&](const auto& pattern) {
      return std::equal(pattern.begin(), pattern.end(), bars.begin() + static_cast<ptrdiff_t>(i));
    });
    if (character == kRoyalMailBars.end()) return {};
    text += kRoyalMailCharacters[character - kRoyalMailBars.begin()];
  }
  if (TableSumCheckDigit(text.substr(0, text.size() - 1)) != text.substr(text.size() - 1)) return {};
  return text;
}

}  // namespace tavix
