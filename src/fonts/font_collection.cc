#include "fonts/font_collection.h"

#include <memory>
#include <tuple>
#include <utility>

#include "base/exception.h"
#include "base/utf.h"
#include "base/white_space.h"
#include "fonts/font_fallback_list.h"

namespace tavix {
namespace {

constexpr std::u16string_view kDefaultFamily = u"Liberation Sans";

std::u16string_view WithoutLastWord(std::u16string_view name) {
  size_t space = name.rfind(u' ');
  return space == name.npos ? std::u16string_view() : name.substr(0, space);
}

}  // namespace

FontCollection& FontCollection::GetInstance() {
  // What throws here is tried again at the next call: a process may be out of file descriptors for a while.
  static const std::unique_ptr<FontCollection> collection = [] {
    auto fonts = std::make_unique<FontCollection>(std::vector{SystemFontSource()});
    if (fonts->installed_.empty()) throw InvalidOperationException("No font is installed, or none can be opened.");
    return fonts;
  }();
  return *collection;
}

FontCollection::FontCollection(const std::vector<FontSource>& sources) {
  for (const FontSource& source : sources) {
    for (const std::string& path : ListFontFiles(source)) {
      for (FontFaceDescriptor& descriptor : ScanFaces(path)) {
        installed_.push_back({std::move(descriptor), source.Priority, nullptr});
      }
    }
  }
  for (InstalledFace& installed : installed_) {
    const FontFaceInfo& info = installed.Descriptor.Info;
    for (const std::u16string& name : info.FamilyNames) by_family_name_[name].push_back(&installed);
    for (const std::u16string& name : info.FullNames) by_full_name_[name].push_back(&installed);
  }
}

std::shared_ptr<const FontFace> FontCollection::GetFontOrFallback(std::u16string_view name, int32_t style) {
  if (auto face = FindFont(name, style)) return face;
  if (auto face = FindFont(kDefaultFamily, style)) return face;
  for (const InstalledFace& installed : installed_) {
    if (auto face = GetFamilyFace(installed.Descriptor.Info.FamilyName(), style)) return face;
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
  auto family = families_.find(name);
  if (family == families_.end()) {
    auto candidates = by_family_name_.find(name);
    if (candidates == by_family_name_.end()) {
      candidates = by_full_name_.find(name);
      if (candidates == by_full_name_.end()) return nullptr;
    }
    bool all = true;
    FontStyleSet faces = LoadFamily(candidates->second, all);
    // A process may be out of file descriptors for a while: what is missing is looked for again at the next call.
    if (!all) return faces.FindFace(style);
    family = families_.emplace(name, std::move(faces)).first;
  }
  return family->second.FindFace(style);
}

std::shared_ptr<const FontFace> FontCollection::FindFaceWithGlyph(char32_t code_point) {
  std::lock_guard lock(mutex_);
  for (bool is_regular : {true, false}) {
    for (InstalledFace& installed : installed_) {
      if ((installed.Descriptor.Info.Style == FontStyle::Regular) != is_regular) continue;
      auto face = Load(installed);
      if (face && face->HasGlyph(code_point)) return face;
    }
  }
  return nullptr;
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
