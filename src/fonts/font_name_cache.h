#pragma once

#include <fontconfig/fontconfig.h>

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace tavix {

// The names of fonts, from the lists that fontconfig keeps of every font folder: reading these takes a fraction of the
// time that opening each font takes. Nothing is written, and the user's settings for fontconfig do not count.
class FontNameCache {
 public:
  FontNameCache();

  // The family and full names of all faces in a file, and further ones that the fonts have for other uses; none for a
  // file that holds no TrueType or OpenType font. Null when fontconfig has no list of the folder as it is
  // now. Ask for the files of a folder one after the other: the names stay until the next folder.
  const std::vector<std::u16string>* FindNames(const std::string& path);

 private:
  struct Close {
    void operator()(FcConfig* config) const { FcConfigDestroy(config); }
  };
  using NamesByPath = std::unordered_map<std::string, std::vector<std::u16string>>;
  std::optional<NamesByPath> ReadList(const std::string& folder) const;

  std::unique_ptr<FcConfig, Close> config_;  // null when fontconfig cannot be used
  std::string folder_;                       // that of the last file
  std::optional<NamesByPath> list_;
};

}  // namespace tavix
