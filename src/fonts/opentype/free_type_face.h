#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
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

  FT_Face Get() const { return face_.get(); }
  FT_Face operator->() const { return face_.get(); }

  // FreeType goes on without what it found no memory for. Throws std::bad_alloc if it did: who lists fonts would leave
  // this one out for good, or know it by half of its names.
  void CheckMemory() const;
  // To throw when the font turns out to be unusable.
  [[noreturn]] void Refuse(const char* reason) const;

 private:
  // That of the process, and whether it was ever lacking.
  struct Memory : FT_MemoryRec_ {
    Memory();
    static void* Note(FT_Memory memory, void* block);
    bool IsLacking = false;
  };
  struct Close {
    void operator()(FT_Library library) const { FT_Done_Library(library); }
    void operator()(FT_Face face) const { FT_Done_Face(face); }
  };

  std::shared_ptr<const FontFile> file_;
  Memory memory_;
  FT_StreamRec stream_{};  // through which FreeType reads a file that is not mapped
  std::unique_ptr<FT_LibraryRec_, Close> library_;
  std::unique_ptr<FT_FaceRec_, Close> face_;
};

}  // namespace tavix
