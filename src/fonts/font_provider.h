#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "fonts/font_collection.h"

namespace tavix {

// Finds fonts for the characters that a text's own font lacks, and remembers them. Any thread may use it at any time.
class FontProvider {
 public:
  // Over the fonts of the machine.
  static FontProvider& GetInstance();

  explicit FontProvider(FontCollection& collection) : collection_(collection) {}

  // The face to draw a character with that `face` lacks: of a family made for its script, else any that has it. Null
  // when no installed font has it: draw the missing-glyph box of `face`.
  std::shared_ptr<const FontFace> FindFontForCharacter(const FontFace& face, char32_t code_point);

 private:
  std::shared_ptr<const FontFace> Search(char32_t code_point, bool is_east_asian_text);

  FontCollection& collection_;
  std::mutex mutex_;                                                            // guards found_
  std::map<std::pair<char32_t, bool>, std::shared_ptr<const FontFace>> found_;  // by the arguments of Search
};

}  // namespace tavix
