#include "fonts/opentype/font_loader.h"

#include "base/exception.h"
#include "fonts/opentype/free_type_face.h"

namespace tavix {

std::vector<FontFaceDescriptor> ScanFaces(const std::string& path) {
  std::vector<FontFaceDescriptor> descriptors;
  const auto file = std::make_shared<const FontFile>(path, FontFile::Access::Read);
  FT_Long face_count = 1;  // until the first face tells
  for (int32_t i = 0; i < face_count; ++i) {
    try {
      FreeTypeFace face(file, i);
      face_count = face->num_faces;
      descriptors.push_back({ReadFaceInfo(face), path, i, face_count > 1});
    } catch (const Exception&) {
      // Font folders hold other files too, and one broken face says nothing of the next.
    }
  }
  return descriptors;
}

std::shared_ptr<const FontFace> LoadFace(const FontFaceDescriptor& descriptor) {
  return std::make_shared<const FontFace>(std::make_shared<const FontFile>(descriptor.FilePath),
                                          descriptor.CollectionIndex);
}

}  // namespace tavix
