#include "fonts/font_collection.h"

#include <algorithm>
#include <memory>
#include <tuple>
#include <utility>

#include "base/exception.h"
#include "base/utf.h"
#include "base/white_space.h"
#include "fonts/font_fallback_list.h"
#include "fonts/font_name_cache.h"

namespace tavix {
namespace {

constexpr std::u16string_view kDefaultFamily = u"Liberation Sans";

std::u16string_view WithoutLastWord(std::u16string_view name) {
  size_t space = name.rfind(u' ');
  return space == name.npos ? std::u16string_view() : name.substr(0, space);
}

// Names that differ in letter case alone have the same key. So have those that differ in spaces: fontconfig keeps only
// one of them.
std::u16string GetSearchKey(std::u16string_view name) {
  std::u16string key = FoldCase(name);
  std::erase(key, u' ');
  return key;
}

bool HasName(const std::vector<std::u16string>& names, std::u16string_view name) {
  return std::ranges::any_of(names, [&](const auto& known) { return CompareIgnoreCase(known, name) == 0; });
}

}  // namespace

FontCollection& FontCollection::GetInstance() {
  // What throws here is tried again at the next call: a process may be out of file descriptors for a while.
  static const std::unique_ptr<FontCollection> collection = [] {
    auto fonts = std::make_unique<FontCollection>(std::vector{SystemFontSource()});
    if (fonts->files_.empty()) throw InvalidOperationException("No font is installed, or none can be opened.");
    return fonts;
  }();
  return *collection;
}

FontCollection::FontCollection(const std::vector<FontSource>& sources) {
  FontNameCache cache;
  for (const FontSource& source : sources) {
    for (const std::string& path : ListFontFiles(source)) {
      InstalledFile file{path, source.Priority, std::nullopt};
      const std::vector<std::u16string>* listed_names = cache.FindNames(path);
      const std::vector<std::u16string> own_names = listed_names ? std::vector<std::u16string>() : ReadNames(file);
      const std::vector<std::u16string>& names = listed_names ? *listed_names : own_names;
      if (names.empty()) continue;  // no font that we could use
      files_.push_back(std::move(file));
      for (const std::u16string& name : names) {
        std::vector<InstalledFile*>& files = files_by_name_[GetSearchKey(name)];
        if (files.empty() || files.back() != &files_.back()) files.push_back(&files_.back());
      }
    }
  }
}

std::shared_ptr<const FontFace> FontCollection::GetFontOrFallback(std::u16string_view name, int32_t style) {
  if (auto face = FindFont(name, style)) return face;
  if (auto face = FindFont(kDefaultFamily, style)) return face;
  std::lock_guard lock(mutex_);
  for (InstalledFile& file : files_) {
    for (const InstalledFace& installed : GetFaces(file)) {
      if (auto face = FindInFamily(installed.Descriptor.Info.FamilyName(), style)) return face;
    }
  }
  throw InvalidOperationException("There is no font for \"" + Utf16ToUtf8(name) + "\": no fonts are installed.");
}

std::shared_ptr<const FontFace> FontCollection::FindFont(std::u16string_view name, int32_t style) {
  name = Trim(name);
  while (!name.empty() && name.front() == u'@') name.remove_prefix(1);  // asks for letters that stand in columns

  for (std::u16string_view family : {name, WithoutLastWord(name)}) {
    if (auto face = GetFamilyFace(family, style)) return face;
    for (std::u16string_view substitute : GetSubstituteFamilies(family)) {
      if (auto face = GetFamilyFace(substitute, style)) return face;
    }
  }
  return nullptr;
}

std::shared_ptr<const FontFace> FontCollection::GetFamilyFace(std::u16string_view name, int32_t style) {
  std::lock_guard lock(mutex_);
  return FindInFamily(name, style);
}

std::shared_ptr<const FontFace> FontCollection::FindInFamily(std::u16string_view name, int32_t style) {
  auto family = families_.find(name);
  if (family == families_.end()) {
    auto files = files_by_name_.find(GetSearchKey(name));
    if (files == files_by_name_.end()) return nullptr;

    bool all = true;
    std::vector<InstalledFace*> family_faces, named_faces;
    for (InstalledFile* file : files->second) {
      for (InstalledFace& face : GetFaces(*file)) {
        if (HasName(face.Descriptor.Info.FamilyNames, name)) family_faces.push_back(&face);
        if (HasName(face.Descriptor.Info.FullNames, name)) named_faces.push_back(&face);
      }
      all = all && file->Faces;
    }
    FontStyleSet faces = LoadFamily(family_faces.empty() ? named_faces : family_faces, all);
    // A font may be away for a while: what is missing is looked for again at the next call.
    if (!all) return faces.FindFace(style);
    family = families_.emplace(name, std::move(faces)).first;
  }
  return family->second.FindFace(style);
}

std::shared_ptr<const FontFace> FontCollection::FindFaceWithGlyph(char32_t code_point) {
  std::lock_guard lock(mutex_);
  for (bool is_regular : {true, false}) {
    for (InstalledFile& file : files_) {
      for (InstalledFace& installed : GetFaces(file)) {
        if ((installed.Descriptor.Info.Style == FontStyle::Regular) != is_regular) continue;
        auto face = Load(installed);
        if (face && face->HasGlyph(code_point)) return face;
      }
    }
  }
  return nullptr;
}

std::span<FontCollection::InstalledFace> FontCollection::GetFaces(InstalledFile& file) {
  if (!file.Faces) {
    try {
      std::vector<InstalledFace> faces;
      for (FontFaceDescriptor& descriptor : ScanFaces(file.Path)) {
        faces.push_back({std::move(descriptor), file.Priority, nullptr});
      }
      file.Faces = std::move(faces);
    } catch (const IOException&) {
      return {};
    }
  }
  return *file.Faces;
}

std::vector<std::u16string> FontCollection::ReadNames(InstalledFile& file) {
  std::vector<std::u16string> names;
  for (const InstalledFace& face : GetFaces(file)) {
    const FontFaceInfo& info = face.Descriptor.Info;
    names.insert(names.end(), info.FamilyNames.begin(), info.FamilyNames.end());
    names.insert(names.end(), info.FullNames.begin(), info.FullNames.end());
  }
  return names;
}

std::shared_ptr<const FontFace> FontCollection::Load(InstalledFace& installed) {
  if (!installed.Face) {
    try {
      installed.Face = LoadFace(installed.Descriptor);
    } catch (const Exception&) {
      // The file was removed or changed after it was listed: go on as if it had never been there.
    }
  }
  return installed.Face;
}

// One face a style: of several, that of the more important source, then one from a collection, then one that is not
// variable, then the last.
FontStyleSet FontCollection::LoadFamily(const std::vector<InstalledFace*>& candidates, bool& all) {
  auto rank = [](const InstalledFace& face) {
    return std::make_tuple(face.Priority, face.Descriptor.IsInCollection, !face.Descriptor.Info.IsVariable);
  };
  std::map<int32_t, InstalledFace*> by_style;
  for (InstalledFace* candidate : candidates) {
    InstalledFace*& chosen = by_style[candidate->Descriptor.Info.Style];
    if (!chosen || rank(*candidate) >= rank(*chosen)) chosen = candidate;
  }

  std::vector<std::shared_ptr<const FontFace>> faces;
  for (auto [style, chosen] : by_style) {
    if (auto face = Load(*chosen)) {
      faces.push_back(std::move(face));
    } else {
      all = false;
    }
  }
  return FontStyleSet(std::move(faces));
}

}  // namespace tavix
