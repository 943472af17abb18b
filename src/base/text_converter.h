#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace tavix {

// Turns bytes of one character set into texts and back. A converter remembers what it has read: each thread uses its
// own, and it is cheap to open one for a single text.
class TextConverter {
 public:
  // By a name that ICU knows, or "JOHAB". NotSupportedException when the character set is not installed.
  static std::unique_ptr<TextConverter> Open(const std::string& name);

  virtual ~TextConverter() = default;

  // Puts the replacement in place of each run of bytes that means nothing. The end of the bytes is the end of the text,
  // unless more `follows`: then half a character waits for the next call.
  virtual std::u16string Decode(std::string_view bytes, std::u16string_view replacement = u"\uFFFD",
                                bool more_follows = false) = 0;
  // Puts the replacement in place of characters that the set lacks. ArgumentException when it lacks these as well.
  virtual std::string Encode(std::u16string_view text, std::u16string_view replacement = u"?") = 0;

  // For one UTF-16 unit.
  virtual int MaxBytes() const = 0;

 protected:
  TextConverter() = default;
};

}  // namespace tavix
