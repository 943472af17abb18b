#include <gif_lib.h>

#include <algorithm>
#include <vector>

#include "graphics/formats/codecs.h"
#include "graphics/formats/pixel_rows.h"

namespace tavix {
namespace {

// The first picture of one file being read by giflib.
class GifReader {
 public:
  GifReader(std::span<const uint8_t> file, DecoderOutput& output) : rest_(file), output_(output) {
    int error = 0;
    gif_ = DGifOpen(this, &OnRead, &error);
    if (!gif_) Fail(error);
  }
  ~GifReader() { DGifCloseFile(gif_, nullptr); }
  GifReader(const GifReader&) = delete;
  GifReader& operator=(const GifReader&) = delete;

  void Decode() {
    FindPicture();
    in_picture_ = true;
    const GifImageDesc& frame = gif_->Image;
    // The frame lies on a screen, of which it may cover a part or leave the edge.
    int width = std::max(gif_->SWidth, frame.Width);
    int height = std::max(gif_->SHeight, frame.Height);
    output_.Begin(width, height);

    Palette palette = ReadPalette();
    std::vector<GifPixelType> indexes(frame.Width);
    std::vector<uint32_t> row(width);
    int left = std::min(frame.Left, width);
    int visible_width = std::min(frame.Width, width - left);
    auto decode_row = [&](int y) {
      if (DGifGetLine(gif_, indexes.data(), frame.Width) == GIF_ERROR) {
        if (ended_early_ || gif_->Error == D_GIF_ERR_EOF_TOO_SOON) return false;
        Fail(gif_->Error);
      }
      ExpandIndexes(indexes.data(), visible_width, palette, row.data() + left);
      if (frame.Top + y < height) output_.Row(frame.Top + y, reinterpret_cast<const uint8_t*>(row.data()));
      return true;
    };
    struct Pass {
      int first, step;
    };
    static constexpr Pass kInterlaced[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    static constexpr Pass kSequential[] = {{0, 1}};
    for (Pass pass : frame.Interlace ? std::span<const Pass>(kInterlaced) : std::span<const Pass>(kSequential)) {
      for (int y = pass.first; y < frame.Height; y += pass.step) {
        if (!decode_row(y)) return;
      }
    }
  }

 private:
  // Rounds off data that ends inside the picture: the last block shrinks to the bytes that are there and an empty one
  // follows, so that every pixel in the file is decoded.
  static int OnRead(GifFileType* gif, GifByteType* data, int size) {
    auto& reader = *static_cast<GifReader*>(gif->UserData);
    std::span<const uint8_t>& rest = reader.rest_;
    size_t count = std::min(static_cast<size_t>(size), rest.size());
    std::copy_n(rest.data(), count, data);
    rest = rest.subspan(count);
    bool is_block_size = reader.in_picture_ && size == 1;
    if (is_block_size && (count == 0 || data[0] > rest.size())) {
      reader.ended_early_ = true;
      data[0] = static_cast<GifByteType>(rest.size());
      return 1;
    }
    return static_cast<int>(count);
  }

  // Also notes the transparent colour, which stands before the picture.
  void FindPicture() {
    GifRecordType record;
    while (Require(DGifGetRecordType(gif_, &record)), record != IMAGE_DESC_RECORD_TYPE) {
      if (record == TERMINATE_RECORD_TYPE) output_.Fail("it holds no picture");
      int code;
      GifByteType* block;  // its length, then its bytes
      Require(DGifGetExtension(gif_, &code, &block));
      GraphicsControlBlock control;
      if (code == GRAPHICS_EXT_FUNC_CODE && block && DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK) {
        transparent_index_ = control.TransparentColor;
      }
      while (block) Require(DGifGetExtensionNext(gif_, &block));
    }
    Require(DGifGetImageDesc(gif_));
  }

  Palette ReadPalette() const {
    Palette palette{};
    const ColorMapObject* colors = gif_->Image.ColorMap ? gif_->Image.ColorMap : gif_->SColorMap;
    for (int i = 0; colors && i < std::min(colors->ColorCount, 256); ++i) {
      const GifColorType& color = colors->Colors[i];
      palette[i] = Pixel(color.Red, color.Green, color.Blue);
    }
    if (transparent_index_ != NO_TRANSPARENT_COLOR) palette[transparent_index_] = 0;
    return palette;
  }

  void Require(int result) const {
    if (result == GIF_ERROR) Fail(gif_->Error);
  }
  [[noreturn]] void Fail(int error) const {
    const char* fault = GifErrorString(error);
    output_.Fail(fault ? fault : "it is damaged");
  }

  std::span<const uint8_t> rest_;
  DecoderOutput& output_;
  GifFileType* gif_ = nullptr;
  int transparent_index_ = NO_TRANSPARENT_COLOR;
  bool in_picture_ = false;
  bool ended_early_ = false;
};

}  // namespace

void DecodeGif(std::span<const uint8_t> file, DecoderOutput& output) { GifReader(file, output).Decode(); }

}  // namespace tavix
