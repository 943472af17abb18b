#pragma once

#include <span>
#include <string>
#include <string_view>

namespace tavix {

// One application identifier: the two to four digits that tell what the data behind them means.
struct Gs1AiEntry {
  // The whole identifier; for a family the three digits that its members share.
  std::u16string_view Identifier;
  // A family: in the data one more digit follows, mostly the place of the decimal point.
  bool HasExtraDigit;
  // Length of the data.
  int MinLength;
  int MaxLength;
  // FNC1 must end the data when another element follows.
  bool RequiresSeparator;

  // Length of the identifier as it stands in the data.
  constexpr size_t IdentifierLength() const { return Identifier.size() + (HasExtraDigit ? 1 : 0); }
};

struct Gs1ParseResult {
  std::u16string Text;
  bool IsGs1 = false;

  bool operator==(const Gs1ParseResult&) const = default;
};

namespace Gs1ApplicationIdentifiers {

// All identifiers. None is the beginning of another.
std::span<const Gs1AiEntry> All();

// The entry whose identifier `text` begins with, or null. For a family the extra digit need not be there.
const Gs1AiEntry* FindIdentifier(std::u16string_view text);

// The entry of an identifier that stands alone, as between brackets, or null.
const Gs1AiEntry* FindWholeIdentifier(std::u16string_view identifier);

// Turns data as it stands in a symbol, kFnc1 first and between elements, into the form for people, each identifier in
// brackets: (01)95012345678903(10)ABC123.
//
// IsGs1 is false when that fails. The text is then unchanged, or, from an unknown identifier on, converted only up to
// there; a kFnc1 that is left in it is the caller's to write.
Gs1ParseResult ParseElementString(std::u16string_view text);

// Whether data is a date YYMMDD. Day 00 means that only the month counts.
bool IsDate(std::u16string_view data);

}  // namespace Gs1ApplicationIdentifiers
}  // namespace tavix
