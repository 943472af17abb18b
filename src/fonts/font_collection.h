#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/text_match.h"
#include "fonts/opentype/font_loader.h"
#include "fonts/opentype/font_style_set.h"
#include "fonts/system_font_source.h"

namespace tavix {

// The installed fonts by name. Their files are listed once, when the collection is made; faces are loaded when first
// asked for and then shared. Any thread may use a collection at any time.
class FontCollection {
 public:
  // The fonts of the machine.
  static FontCollection& GetInstance();

  explicit FontCollection(const std::vector<FontSource>& sources);

  // The face of a family or its closest stand-in, and be it any font. Never null: throws InvalidOperationException when
  // no font is installed at all.
  std::shared_ptr<const FontFace> GetFontOrFallback(std::u16string_view name, int32_t style);

  // The face of a family, or of one that is known to replace it; null when neither is installed. A full name such as
  // "Arial Bold" is understood too.
  std::shared_ptr<const FontFace> FindFont(std::u16string_view name, int32_t style);

  // The face of exactly this family or full name, whatever the letter case; null when it is not installed.
  std::shared_ptr<const FontFace> GetFamilyFace(std::u16string_view name, int32_t style);

  // An installed face that has the character, upright and of normal weight if there is a choice; null without any.
  // Slow for characters that few fonts have: every font is asked.
  std::shared_ptr<const FontFace> FindFaceWithGlyph(char32_t code_point);

 private:
  struct InstalledFace {
    FontFaceDescriptor Descriptor;
    int32_t Priority;                      // of its source
    std::shared_ptr<const FontFace> Face;  // null until it is asked for
  };
  struct InstalledFile {
    std::string Path;
    int32_t Priority;
    std::optional<std::vector<InstalledFace>> Faces;  // none until they are asked for
  };

  // None, and file.Faces stays as it is, when the file cannot be read now.
  static std::span<InstalledFace> GetFaces(InstalledFile& file);
  // The family and full names of all faces.
  static std::vector<std::u16string> ReadNames(InstalledFile& file);
  static std::shared_ptr<const FontFace> Load(InstalledFace& installed);
  // The faces that can be opened now; `all` becomes false when one is missing.
  static FontStyleSet LoadFamily(const std::vector<InstalledFace*>& candidates, bool& all);
  // GetFamilyFace for callers who hold the mutex.
  std::shared_ptr<const FontFace> FindInFamily(std::u16string_view name, int32_t style);

  std::mutex mutex_;  // guards the faces of files_, and families_
  std::deque<InstalledFile> files_;
  // The files with a face that may have this family or full name, by GetSearchKey of the name.
  std::unordered_map<std::u16string, std::vector<InstalledFile*>> files_by_name_;
  std::map<std::u16string, FontStyleSet, IgnoreCaseLess> families_;  // those asked for, by the name they were asked by
};

}  // namespace tavix
