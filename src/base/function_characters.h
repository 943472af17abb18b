#pragma once

namespace tavix {

// The function characters of Code 128 and GS1 inside a text. They are code points that Unicode keeps free for internal
// use, so that no letter of a caller's text is ever taken for one.
inline constexpr char16_t kFnc1 = u'\uFDD0';
inline constexpr char16_t kFnc2 = u'\uFDD1';
inline constexpr char16_t kFnc3 = u'\uFDD2';
inline constexpr char16_t kFnc4 = u'\uFDD3';

// What readers put where FNC1 ends an element.
inline constexpr char16_t kGroupSeparator = 0x1D;

}  // namespace tavix
