#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace tavix {

// How deep brackets may stand within each other. It keeps the stack small when a pattern is nothing but brackets.
constexpr int kMaxRegexDepth = 150;

// A place in a pattern, and what can be read there whatever the options are.
class PatternText {
 public:
  explicit PatternText(std::u16string_view text) : text_(text) {}

  size_t Position = 0;

  bool AtEnd() const { return Position >= text_.size(); }
  // 0 behind the end.
  char16_t Peek(size_t ahead = 0) const { return Position + ahead < text_.size() ? text_[Position + ahead] : u'\0'; }
  bool StartsWith(std::u16string_view next) const { return text_.substr(Position).starts_with(next); }
  std::u16string_view Since(size_t start) const { return text_.substr(start, Position - start); }

  char32_t Next();
  // False when something else comes next.
  bool Skip(std::u16string_view next);
  void SkipBehind(char16_t end, const char* fault);
  int32_t Number();

  // The character that an escape stands for; its backslash is behind us.
  char32_t EscapedCharacter();

  [[noreturn]] void Fail(const std::string& fault) const;

 private:
  char32_t Octal();
  char32_t Control();
  char32_t Hexadecimal(int digits);
  char32_t Utf16Unit();

  std::u16string_view text_;
};

}  // namespace tavix
