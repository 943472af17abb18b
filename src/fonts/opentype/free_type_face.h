#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_SYSTEM_H

#include <cstdint>
#include <memory>

#include "fonts/opentype/font_file.h"

namespace tavix {

// A face as FreeType holds it. One thread at a time may use it; different faces share nothing.
class FreeTypeFace {
 public:
  // Throws InvalidOperationException with the reason when the file holds no such face or one without outlines.
  FreeTypeFace(std::shared_ptr<const FontFile> file, int32_t collection_index);
  FreeTypeFace(const FreeTypeFace&) = delete;
  FreeTypeFace& operator=(const FreeTypeFace&) = delete;

  const FontFile& File() const { return *file_; }
  FT_Face Get() const { return face_.get(); }
  FT_Face operator->() const { return face_.get(); }

  // To throw when the font turns out to be unusable.
  [[noreturn]] void Refuse(const char* reason) const;

 private:
  struct Close {
    void operator()(FT_Library library) const { FT_Done_FreeType(library); }
    void operator()(FT_Face face) const { FT_Done_Face(face); }
  };

  std::shared_ptr<const FontFile> file_;
  FT_StreamRec stream_{};  // through which FreeType reads a file that is not mapped
  std::unique_ptr<FT_LibraryRec_, Close> library_;
  std::unique_ptr<FT_FaceRec_, Close> face_;
};

}  // namespace tavix
