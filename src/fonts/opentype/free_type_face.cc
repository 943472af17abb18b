#include "fonts/opentype/free_type_face.h"

#include <cstdlib>
#include <new>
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
bool IsOpenType(const FontFile& file) {
  using namespace std::string_view_literals;
  char start[12];
  if (file.Read(0, start, sizeof start) < sizeof start) return false;
  std::string_view signature(start, 4);
  return signature == "\0\1\0\0"sv || signature == "OTTO"sv || signature == "ttcf"sv;
}

}  // namespace

void* FreeTypeFace::Memory::Note(FT_Memory memory, void* block) {
  if (!block) static_cast<Memory*>(memory)->IsLacking = true;
  return block;
}

FreeTypeFace::Memory::Memory() : FT_MemoryRec_{} {
  alloc = [](FT_Memory memory, long size) { return Note(memory, std::malloc(static_cast<size_t>(size))); };
  realloc = [](FT_Memory memory, long, long size, void* block) {
    return Note(memory, std::realloc(block, static_cast<size_t>(size)));
  };
  free = [](FT_Memory, void* block) { std::free(block); };
}

FreeTypeFace::FreeTypeFace(std::shared_ptr<const FontFile> file, int32_t collection_index) : file_(std::move(file)) {
  if (!IsOpenType(*file_)) Refuse("it is not a TrueType or OpenType file");

  FT_Open_Args source{};
  if (std::span<const uint8_t> bytes = file_->Bytes(); !bytes.empty()) {
    source.flags = FT_OPEN_MEMORY;
    source.memory_base = bytes.data();
    source.memory_size = static_cast<FT_Long>(bytes.size());
  } else {
    stream_.size = file_->Size();
    stream_.descriptor.pointer = const_cast<FontFile*>(file_.get());  // only ever read
    stream_.read = [](FT_Stream stream, unsigned long offset, unsigned char* buffer, unsigned long size) {
      return static_cast<unsigned long>(
          static_cast<const FontFile*>(stream->descriptor.pointer)->Read(offset, buffer, size));
    };
    source.flags = FT_OPEN_STREAM;
    source.stream = &stream_;
  }

  FT_Library library = nullptr;
  if (FT_New_Library(&memory_, &library) != 0) throw std::bad_alloc();
  library_.reset(library);
  FT_Add_Default_Modules(library);
  FT_Face face = nullptr;
  const FT_Error error = FT_Open_Face(library, &source, collection_index, &face);
  face_.reset(face);
  CheckMemory();
  if (error) Refuse(ErrorText(error));
  if (!FT_IS_SCALABLE(face)) Refuse("it has no outlines");
  // FreeType has chosen the best Unicode table; only symbol fonts do without one.
  if (!face->charmap && FT_Select_Charmap(face, FT_ENCODING_MS_SYMBOL)) Refuse("it maps no characters");
}

void FreeTypeFace::CheckMemory() const {
  if (memory_.IsLacking) throw std::bad_alloc();
}

void FreeTypeFace::Refuse(const char* reason) const {
  CheckMemory();
  std::string name = file_->Path().empty() ? "in memory" : "file \"" + file_->Path() + "\"";
  throw InvalidOperationException("The font " + name + " cannot be used: " + reason + ".");
}

}  // namespace tavix
