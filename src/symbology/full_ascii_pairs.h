#pragma once

#include <array>
#include <optional>

namespace tavix {

// How Code 39 and Code 93 write the ASCII characters that they lack: a shift character ($ % / +) and a capital letter.

struct FullAsciiPair {
  char16_t Shift;  // 0: the character stands for itself
  char16_t Letter;
};

struct FullAsciiRange {
  char16_t First;
  char16_t Last;
  FullAsciiPair Pair;  // of `First`; the letter goes up with the character
};
inline constexpr std::array<FullAsciiRange, 12> kFullAsciiRanges = {{
    {0, 0, {u'%', u'U'}},
    {1, 26, {u'$', u'A'}},
    {27, 31, {u'%', u'A'}},
    {u'!', u',', {u'/', u'A'}},
    {u'/', u'/', {u'/', u'O'}},
    {u':', u':', {u'/', u'Z'}},
    {u';', u'?', {u'%', u'F'}},
    {u'@', u'@', {u'%', u'V'}},
    {u'[', u'_', {u'%', u'K'}},
    {u'`', u'`', {u'%', u'W'}},
    {u'a', u'z', {u'+', u'A'}},
    {u'{', 127, {u'%', u'P'}},
}};

// `character` is at most 127.
constexpr FullAsciiPair ToFullAsciiPair(char16_t character) {
  for (const FullAsciiRange& range : kFullAsciiRanges) {
    if (character < range.First || character > range.Last) continue;
    return {range.Pair.Shift, static_cast<char16_t>(range.Pair.Letter + character - range.First)};
  }
  return {0, character};
}

// The character that a pair stands for. %X, %Y and %Z are other ways to write 127.
constexpr std::optional<char16_t> FromFullAsciiPair(FullAsciiPair pair) {
  for (const FullAsciiRange& range : kFullAsciiRanges) {
    if (pair.Shift != range.Pair.Shift || pair.Letter < range.Pair.Letter) continue;
    const char16_t character = range.First + pair.Letter - range.Pair.Letter;
    if (character <= range.Last) return character;
  }
  if (pair.Shift == u'%' && pair.Letter >= u'X' && pair.Letter <= u'Z') return char16_t{127};
  return std::nullopt;
}

}  // namespace tavix
