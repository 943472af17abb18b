#include "symbology/upc_e_expansion.h"

namespace tavix {

// The last digit tells where the zeros stood.
std::u16string ExpandUpcE(std::u16string_view digits) {
  const auto expand = [&](size_t count, std::u16string_view middle) {
    return std::u16string(digits.substr(0, count)).append(middle).append(digits.substr(count, 6 - count));
  };
  const char16_t last = digits[6];
  switch (last) {
    case u'0':
    case u'1':
    case u'2':
      return expand(3, last + std::u16string(u"0000"));
    case u'3':
      return digits[3] <= u'2' ? std::u16string() : expand(4, u"00000");
    case u'4':
      return expand(5, u"00000");
    default:
      return expand(6, u"0000") + last;
  }
}

}  // namespace tavix
