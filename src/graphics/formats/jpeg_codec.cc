// Each of these leans on the one before.
// clang-format off
#include <cstdio>
#include <jpeglib.h>
#include <jerror.h>
// clang-format on

#include <algorithm>
#include <cstdint>
#include <vector>

#include "graphics/formats/codec_guard.h"
#include "graphics/formats/codecs.h"
#include "graphics/formats/pixel_rows.h"

namespace tavix {
namespace {

// Each scan of a progressive file passes over the whole picture. Real files have about ten; many more are an attack.
constexpr int kMaxScans = 100;

// Each ink takes its share of the light that black leaves. `inverted` files store the light instead of the ink.
void ConvertCmykRow(const uint8_t* cmyk, int width, bool inverted, uint32_t* pixels) {
  uint8_t flip = inverted ? 0 : 255;
  for (int x = 0; x < width; ++x, cmyk += 4) {
    auto light = [&](int ink) { return static_cast<uint32_t>(cmyk[ink] ^ flip); };
    auto channel = [&](int ink) { return static_cast<uint8_t>((light(ink) * light(3) + 127) / 255); };
    pixels[x] = Pixel(channel(0), channel(1), channel(2));
  }
}

// One file being read by libjpeg.
class JpegReader {
 public:
  explicit JpegReader(DecoderOutput& output) : output_(output) {
    jpeg_.err = jpeg_std_error(&errors_);
    jpeg_.client_data = this;
    errors_.error_exit = [](j_common_ptr jpeg) {
      char fault[JMSG_LENGTH_MAX];
      jpeg->err->format_message(jpeg, fault);
      Self(jpeg).guard_.Fail(fault);
    };
    errors_.emit_message = [](j_common_ptr jpeg, int) { Self(jpeg).OnWarning(); };
    progress_.progress_monitor = [](j_common_ptr jpeg) {
      if (Self(jpeg).jpeg_.input_scan_number > kMaxScans) Self(jpeg).guard_.Fail("it has too many scans");
    };
  }
  ~JpegReader() { jpeg_destroy_decompress(&jpeg_); }
  JpegReader(const JpegReader&) = delete;
  JpegReader& operator=(const JpegReader&) = delete;

  void Decode(std::span<const uint8_t> file) {
    Run([&] {
      jpeg_create_decompress(&jpeg_);
      jpeg_.progress = &progress_;
      jpeg_mem_src(&jpeg_, file.data(), file.size());
      jpeg_read_header(&jpeg_, TRUE);
    });
    if (jpeg_.src->bytes_in_buffer == 0) return;
    // libjpeg keeps all blocks of such a file in memory, also those that are not there. The first scan has a bit for
    // each at the least.
    constexpr int64_t kBlock = DCTSIZE * DCTSIZE;
    const int64_t blocks = int64_t{jpeg_.image_width} * jpeg_.image_height / kBlock;
    if (jpeg_has_multiple_scans(&jpeg_) && blocks / 8 > static_cast<int64_t>(file.size())) {
      output_.Fail("it ends in the first of its scans");
    }

    RowFormat format = ChooseRowFormat();
    output_.Begin(jpeg_.image_width, jpeg_.image_height, format);
    int width = static_cast<int>(jpeg_.image_width);
    bool is_cmyk = jpeg_.out_color_space == JCS_CMYK;
    Run([&] { jpeg_start_decompress(&jpeg_); });

    std::vector<uint8_t> row(size_t{4} * width);
    std::vector<uint32_t> converted(is_cmyk ? width : 0);
    while (jpeg_.output_scanline < std::min(jpeg_.output_height, rows_in_file_)) {
      int y = static_cast<int>(jpeg_.output_scanline);
      JSAMPROW target = row.data();
      Run([&] { jpeg_read_scanlines(&jpeg_, &target, 1); });
      if (is_cmyk) ConvertCmykRow(row.data(), width, jpeg_.saw_Adobe_marker, converted.data());
      output_.Row(y, is_cmyk ? reinterpret_cast<const uint8_t*>(converted.data()) : row.data());
    }
  }

 private:
  static JpegReader& Self(j_common_ptr jpeg) { return *static_cast<JpegReader*>(jpeg->client_data); }

  template <typename Call>
  void Run(Call call) {
    if (!guard_.Run(call)) output_.Fail(guard_.Fault());
  }

  RowFormat ChooseRowFormat() {
    switch (jpeg_.jpeg_color_space) {
      case JCS_CMYK:
      case JCS_YCCK:
        jpeg_.out_color_space = JCS_CMYK;
        return RowFormat::Bgra;
      case JCS_GRAYSCALE:
        if (output_.TakesGrayRows()) {
          jpeg_.out_color_space = JCS_GRAYSCALE;
          return RowFormat::Gray;
        }
        [[fallthrough]];
      default:
        jpeg_.out_color_space = JCS_EXT_BGRA;
        return RowFormat::Bgra;
    }
  }

  // Data that ends early is a warning to libjpeg, which makes up the rest of the picture. A file of one scan then holds
  // the rows up to the one being decoded; a file of several has had the whole picture at least once. The end mark also
  // stands where a file is cut short without one: libjpeg sets it there.
  void OnWarning() {
    bool ends_early = errors_.msg_code == JWRN_HIT_MARKER && jpeg_.unread_marker == JPEG_EOI;
    if (ends_early && !jpeg_has_multiple_scans(&jpeg_)) {
      rows_in_file_ = (jpeg_.input_iMCU_row + 1) * jpeg_.max_v_samp_factor * DCTSIZE;
    }
  }

  DecoderOutput& output_;
  jpeg_decompress_struct jpeg_{};
  jpeg_error_mgr errors_{};
  jpeg_progress_mgr progress_{};
  CodecGuard guard_;
  JDIMENSION rows_in_file_ = JPEG_MAX_DIMENSION;
};

}  // namespace

void DecodeJpeg(std::span<const uint8_t> file, DecoderOutput& output) { JpegReader(output).Decode(file); }

}  // namespace tavix
