#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tavix {

// What the 8-bit strings of records stand for: that depends on the character set of the font that draws them.
class RecordTextDecoder {
 public:
  // A character set as fonts name it; 0 is that of the machine. Unknown ones count as Western European.
  explicit RecordTextDecoder(int32_t character_set = 0);

  // The text to draw. Symbol fonts have their characters from U+F000 on. Bytes that mean nothing in the character set
  // make the whole string Western European: drivers often write the wrong set.
  std::u16string DecodeText(std::span<const uint8_t> bytes) const;

  // The name of a font, with whatever its bytes give.
  std::u16string DecodePlain(std::span<const uint8_t> bytes) const;

  // How many bytes each character of a decoded text took.
  std::vector<int> GetByteCounts(std::u16string_view text) const;

 private:
  bool is_symbol_;
  const char* converter_;
};

}  // namespace tavix
