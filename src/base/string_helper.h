#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tavix {

// Texts in pieces.
namespace StringHelper {

// With `trim`, each text loses the white space at both ends, and texts that become empty are left out.
std::u16string Join(std::span<const std::u16string> texts, std::u16string_view separator, bool trim);
// The parts between the separators, without empty ones. An empty separator parts nothing.
std::vector<std::u16string> Split(std::u16string_view text, std::u16string_view separator);
std::u16string Reverse(std::u16string_view text);

}  // namespace StringHelper
}  // namespace tavix
