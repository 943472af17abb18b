#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "fonts/opentype/font_face.h"

namespace tavix {

// A face that lies in a font file and is not loaded yet.
struct FontFaceDescriptor {
  FontFaceInfo Info;
  std::string FilePath;
  int32_t CollectionIndex = 0;
  bool IsInCollection = false;
};

// Describes every usable face of a file, in the file's order. A file that is no font has none. Throws IOException when
// the file cannot be read.
std::vector<FontFaceDescriptor> ScanFaces(const std::string& path);

// Throws as the constructors of FontFile and FontFace do.
std::shared_ptr<const FontFace> LoadFace(const FontFaceDescriptor& descriptor);

}  // namespace tavix
