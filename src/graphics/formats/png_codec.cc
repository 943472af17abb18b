#include <png.h>

#include <algorithm>
#include <cstring>
#include <string_view>
#include <vector>

#include "base/exception.h"
#include "graphics/formats/codec_guard.h"
#include "graphics/formats/codecs.h"
#include "graphics/formats/pixel_rows.h"

namespace tavix {
namespace {

// One file being read by libpng.
class PngReader {
 public:
  PngReader(std::span<const uint8_t> file, DecoderOutput& output) : rest_(file), output_(output) {
    png_ = png_create_read_struct(PNG_LIBPNG_VER_STRING, this, &OnError, [](png_structp, png_const_charp) {});
    if (png_) info_ = png_create_info_struct(png_);
    if (!info_) {
      png_destroy_read_struct(&png_, nullptr, nullptr);
      throw Exception("There is no memory to read a PNG image.");
    }
  }
  ~PngReader() { png_destroy_read_struct(&png_, &info_, nullptr); }
  PngReader(const PngReader&) = delete;
  PngReader& operator=(const PngReader&) = delete;

  void Decode() {
    if (!Run([this] { ReadHeader(); })) return;
    width_ = static_cast<int>(png_get_image_width(png_, info_));
    height_ = static_cast<int>(png_get_image_height(png_, info_));
    int color_type = png_get_color_type(png_, info_);
    bool interlaced = png_get_interlace_type(png_, info_) != PNG_INTERLACE_NONE;
    bool has_alpha = color_type & PNG_COLOR_MASK_ALPHA || png_get_valid(png_, info_, PNG_INFO_tRNS);
    bool gray = color_type == PNG_COLOR_TYPE_GRAY && !has_alpha && !interlaced && output_.TakesGrayRows();
    output_.Begin(width_, height_, gray ? RowFormat::Gray : RowFormat::Bgra);
    if (!Run([&] { ChooseRowFormat(gray); })) return;
    if (interlaced) {
      DecodeInterlaced();
    } else {
      DecodeRows(has_alpha);
    }
  }

 private:
  // Calls into libpng. False when the data has ended early; other faults throw.
  template <typename Call>
  bool Run(Call call) {
    if (guard_.Run(call)) return true;
    if (!ended_early_) output_.Fail(guard_.Fault());
    return false;
  }

  static void OnError(png_structp png, png_const_charp fault) {
    auto* reader = static_cast<PngReader*>(png_get_error_ptr(png));
    // Whole chunks, but rows are missing: what is there is right.
    if (std::string_view(fault) == "Not enough image data") reader->ended_early_ = true;
    reader->guard_.Fail(fault);
  }

  static void OnRead(png_structp png, png_bytep data, size_t size) {
    auto* reader = static_cast<PngReader*>(png_get_io_ptr(png));
    std::span<const uint8_t>& rest = reader->rest_;
    if (size > rest.size()) {
      reader->ended_early_ = true;
      png_error(png, "the data ends early");
    }
    std::copy_n(rest.data(), size, data);
    rest = rest.subspan(size);

    // libpng asks for many compressed bytes at once. When the data ends inside them, their chunk is made to end there
    // too, so that every row in the file is decoded.
    bool starts_pixels = size == 8 && std::memcmp(data + 4, "IDAT", 4) == 0;
    if (starts_pixels && png_get_uint_32(data) > rest.size()) {
      png_save_uint_32(data, static_cast<png_uint_32>(rest.size()));
    }
  }

  void ReadHeader() {
    png_set_read_fn(png_, this, &OnRead);
    // The output has a limit of its own. Texts, profiles and the like are skipped unread.
    png_set_user_limits(png_, PNG_UINT_31_MAX, PNG_UINT_31_MAX);
    png_set_keep_unknown_chunks(png_, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
    png_read_info(png_, info_);
  }

  // Whatever the file holds comes as 8-bit gray, or as B, G, R, A with straight alpha.
  void ChooseRowFormat(bool gray) {
    png_set_expand(png_);
    png_set_scale_16(png_);
    if (!gray) {
      png_set_gray_to_rgb(png_);
      png_set_bgr(png_);
      png_set_add_alpha(png_, 255, PNG_FILLER_AFTER);
    }
    png_set_interlace_handling(png_);
    png_read_update_info(png_, info_);
  }

  void DecodeRows(bool has_alpha) {
    std::vector<uint8_t> row(png_get_rowbytes(png_, info_));
    for (int y = 0; y < height_; ++y) {
      if (!Run([&] { png_read_row(png_, row.data(), nullptr); })) return;
      if (has_alpha) PremultiplyRow(row.data(), width_);
      output_.Row(y, row.data());
    }
  }

  // Seven passes, each of which refines the whole picture: a file cut short gives a coarse one.
  void DecodeInterlaced() {
    canvas::Bitmap bitmap(width_, height_);
    bool has_rows = false;
    Run([&] {
      for (int pass = 0; pass < PNG_INTERLACE_ADAM7_PASSES; ++pass) {
        for (int y = 0; y < height_; ++y) {
          png_read_row(png_, nullptr, bitmap.Row(y));
          has_rows = true;
        }
      }
    });
    if (!has_rows) return;
    for (int y = 0; y < height_; ++y) {
      PremultiplyRow(bitmap.Row(y), width_);
      output_.Row(y, bitmap.Row(y));
    }
  }

  png_structp png_ = nullptr;
  png_infop info_ = nullptr;
  std::span<const uint8_t> rest_;
  DecoderOutput& output_;
  bool ended_early_ = false;
  int width_ = 0;
  int height_ = 0;
  CodecGuard guard_;
};

}  // namespace

void DecodePng(std::span<const uint8_t> file, DecoderOutput& output) { PngReader(file, output).Decode(); }

}  // namespace tavix
