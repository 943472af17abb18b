#pragma once

#include <span>
#include <string_view>

namespace tavix {

// Fixed texts in the parcel numbers that posts write as Code 128. Drawing and reading must agree on them.

// Swiss Post. An item number is RA123456785CH, the second letter telling the service; a long parcel number has 18
// digits and begins with 99.
inline constexpr std::u16string_view kSwissPostItemPrefix = u"R";
inline constexpr std::u16string_view kSwissPostItemSuffix = u"CH";
inline constexpr std::u16string_view kSwissPostLongPrefix = u"99";
// Four-digit codes of services that have a symbol of their own. The post tells them to its customers; none is entered
// yet.
inline constexpr std::span<const std::u16string_view> kSwissPostServiceCodes = {};

// Australia Post eParcel: 29 characters, the first three and the 25th fixed. These, too, the post tells to its
// customers; the values here only hold their place.
inline constexpr std::u16string_view kEparcelPrefix = u"AUP";
inline constexpr std::u16string_view kEparcelMarker = u"P";

}  // namespace tavix
