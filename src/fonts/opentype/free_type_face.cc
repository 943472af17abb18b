#include "fonts/opentype/free_type_face.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "base/exception.h"

namespace tavix {
namespace {

// FreeType's own words for its errors.
const char* ErrorText(FT_Error error) {
#undef FTERRORS_H_
#define FT_ERROR_START_LIST switch (FT_ERROR_BASE(error)) {
#define FT_ERRORDEF(name, value, text) \
  case value:                          \
    return text;
#define FT_ERROR_END_LIST }
#include FT_ERRORS_H
  return "unknown error";
}

// TrueType, PostScript outlines and collections. FreeType would take many more kinds, most of them slow to open.
bool IsOpenType(std::span<const uint8_t> bytes) {
  using namespace std::string_view_literals;
  if (bytes.size() < 12) return false;
  std::string_view signature(reinterpret_cast<const char*>(bytes.data()), 4);
  return signature == "\0\1\0\0"sv || signature == "OTTO"sv || signature == "ttcf"sv;
}

}  // namespace

FreeTypeFace::FreeTypeFace(std::shared_ptr<const FontFile> file, int32_t collection_index) : file_(std::move(file)) {
  std::span<const uint8_t> bytes = file_->Bytes();
  if (!IsOpenType(bytes)) Refuse("it is not a TrueType or OpenType file");

  FT_Library library = nullptr;
  FT_Error error = FT_Init_FreeType(&library);
  library_.reset(library);
  FT_Face face = nullptr;
  if (!error) {
    error = FT_New_Memory_Face(library, bytes.data(), static_cast<FT_Long>(bytes.size()), collection_index, &face);
    face_.reset(face);
  }
  if (error) Refuse(ErrorText(error));
  if (!FT_IS_SCALABLE(face)) Refuse("it has no outlines");
  // FreeType has chosen the best Unicode table; only symbol fonts do without one.
  if (!face->charmap && FT_Select_Charmap(face, FT_ENCODING_MS_SYMBOL)) Refuse("it maps no characters");
}

void FreeTypeFace::Refuse(const char* reason) const {
  std::string name = file_->Path().empty() ? "in memory" : "file \"" + file_->Path() + "\"";
  throw InvalidOperationException("The font " + name + " cannot be used: " + reason + ".");
}

}  // namespace tavix
