#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tavix::StringHelper {

// The texts with the separator between them; on request without the space around each, and without those that have
// nothing else.
std::u16string Join(std::span<const std::u16string> texts, std::u16string_view separator, bool trim = false);

// The parts between separators that are not empty.
std::vector<std::u16string> Split(std::u16string_view text, std::u16string_view separator);

// The characters from the last to the first.
std::u16string Reverse(std::u16string_view text);

}  // namespace tavix::StringHelper
