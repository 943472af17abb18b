#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace tavix {

// What kind of characters a text holds. Only ASCII digits and letters count as such.
namespace CharacterChecks {

// False for the empty text.
bool IsAllDigits(std::u16string_view text);

// Digits and capital letters; unless `strict`, also the other characters of QR Code's alphanumeric mode: space and
// $ % * + - . / :
bool IsAlphanumericText(std::u16string_view text, bool strict);

// The lowest `width` bits of a value, highest first: as element characters, one module a bit.
std::string ToBinaryDigits(int64_t value, size_t width);

}  // namespace CharacterChecks
}  // namespace tavix
