#pragma once

#include <string_view>

#include "graphics/formats/image_decoder.h"

namespace tavix {

// Where a codec puts its picture: guards the size limit, names the format in failures, notices when no row comes.
class DecoderOutput {
 public:
  DecoderOutput(ImageFormat format, RowReceiver& receiver, int64_t max_pixels)
      : format_(format), receiver_(receiver), max_pixels_(max_pixels) {}

  bool TakesGrayRows() const { return receiver_.TakesGrayRows(); }
  int64_t MaxPixels() const { return max_pixels_; }

  // Codecs allocate nothing that grows with the picture before this has returned. The sides fit 33 bits.
  void Begin(int64_t width, int64_t height, RowFormat format = RowFormat::Bgra);

  void Row(int y, const uint8_t* pixels) {
    has_rows_ = true;
    receiver_.Row(y, pixels);
  }
  bool HasRows() const { return has_rows_; }

  // `fault` completes "The PNG image cannot be read: ".
  [[noreturn]] void Fail(std::string_view fault) const;

 private:
  ImageFormat format_;
  RowReceiver& receiver_;
  int64_t max_pixels_;
  bool has_rows_ = false;
};

// One function a format, in the file named after it. A codec returns when the data ends early and fails when it is
// damaged; that not one row came is left to the caller.
void DecodePng(std::span<const uint8_t> file, DecoderOutput& output);
void DecodeJpeg(std::span<const uint8_t> file, DecoderOutput& output);
void DecodeGif(std::span<const uint8_t> file, DecoderOutput& output);
void DecodeBmp(std::span<const uint8_t> file, DecoderOutput& output);
void DecodeIco(std::span<const uint8_t> file, DecoderOutput& output);
void DecodeTiff(std::span<const uint8_t> file, DecoderOutput& output);

// An icon's bitmap: its header counts the rows twice, because a 1-bit mask of the transparent pixels follows the
// colours.
void DecodeIconBitmap(std::span<const uint8_t> bitmap, DecoderOutput& output);

}  // namespace tavix
