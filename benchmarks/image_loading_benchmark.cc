// Loading a picture of 12 megapixels, beside the codec library that does the same with the fewest calls: into 32-bit
// pixels in memory of its own. The column `ratio` is our time by the library's, each the best of its runs.
#include <benchmark/benchmark.h>
#include <gif_lib.h>
#include <png.h>
#include <tiffio.h>
#include <unistd.h>

#include <cstdio>
// jpeglib.h leans on the one before.
#include <jpeglib.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "base/file_stream.h"
#include "base/stream_helpers.h"
#include "benchmarks/photo.h"
#include "canvas/bitmap.h"
#include "graphics/formats/bitmap_encoding.h"
#include "graphics/formats/image_decoder.h"

namespace {

using Bytes = std::vector<uint8_t>;

using tavix::kPhotoHeight;
using tavix::kPhotoWidth;

Bytes ReadFile(const std::string& path) {
  tavix::FileStream stream(path, tavix::FileMode::Read);
  return tavix::StreamHelpers::ReadUpTo(stream, std::numeric_limits<int32_t>::max());
}

const tavix::canvas::Bitmap& Photo() {
  static const tavix::canvas::Bitmap photo = tavix::LoadPhoto();
  return photo;
}

// Makes a file with a library that writes to paths only.
Bytes Written(const std::function<void(const char* path)>& write) {
  std::string path = std::filesystem::temp_directory_path() / "tavix_image_loading_XXXXXX";
  int file = mkstemp(path.data());
  if (file >= 0) close(file);
  write(path.c_str());
  Bytes bytes = ReadFile(path);
  std::filesystem::remove(path);
  return bytes;
}

Bytes MakePng() {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = kPhotoWidth;
  image.height = kPhotoHeight;
  image.format = PNG_FORMAT_BGRA;
  return Written([&](const char* path) { png_image_write_to_file(&image, path, 0, Photo().Pixels(), 0, nullptr); });
}

Bytes MakeJpeg() { return tavix::BitmapEncoding::ToJpegBytes(Photo(), 90); }

// 216 colours: six steps a channel.
Bytes MakeGif() {
  std::array<GifColorType, 256> colors{};
  for (int i = 0; i < 216; ++i) {
    auto step = [](int value) { return static_cast<GifByteType>(value % 6 * 51); };
    colors[i] = {step(i / 36), step(i / 6), step(i)};
  }
  return Written([&](const char* path) {
    GifFileType* gif = EGifOpenFileName(path, false, nullptr);
    ColorMapObject* map = GifMakeMapObject(256, colors.data());
    EGifPutScreenDesc(gif, kPhotoWidth, kPhotoHeight, 8, 0, map);
    EGifPutImageDesc(gif, 0, 0, kPhotoWidth, kPhotoHeight, false, nullptr);
    std::vector<GifPixelType> row(kPhotoWidth);
    for (int y = 0; y < kPhotoHeight; ++y) {
      const uint8_t* pixel = Photo().Row(y);
      for (int x = 0; x < kPhotoWidth; ++x, pixel += 4) {
        row[x] = static_cast<GifPixelType>((pixel[2] + 25) / 51 * 36 + (pixel[1] + 25) / 51 * 6 + (pixel[0] + 25) / 51);
      }
      EGifPutLine(gif, row.data(), kPhotoWidth);
    }
    GifFreeMapObject(map);
    EGifCloseFile(gif, nullptr);
  });
}

Bytes MakeTiff() {
  return Written([](const char* path) {
    TIFF* tiff = TIFFOpen(path, "w");
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, kPhotoWidth);
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, kPhotoHeight);
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, 3);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff, 0));
    Bytes row(3 * kPhotoWidth);
    for (int y = 0; y < kPhotoHeight; ++y) {
      for (int x = 0; x < kPhotoWidth; ++x)
        std::reverse_copy(&Photo().Row(y)[4 * x], &Photo().Row(y)[4 * x + 3], &row[3 * x]);
      TIFFWriteScanline(tiff, row.data(), y);
    }
    TIFFClose(tiff);
  });
}

void ReadPngAlone(const Bytes& file, tavix::canvas::Bitmap& bitmap) {
  struct Source {
    const uint8_t* next;
  } source{file.data()};
  png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(png);
  png_set_read_fn(png, &source, [](png_structp reader, png_bytep data, size_t size) {
    auto* from = static_cast<Source*>(png_get_io_ptr(reader));
    std::copy_n(from->next, size, data);
    from->next += size;
  });
  png_read_info(png, info);
  png_set_bgr(png);
  png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
  png_read_update_info(png, info);
  for (int y = 0; y < kPhotoHeight; ++y) png_read_row(png, bitmap.Row(y), nullptr);
  png_destroy_read_struct(&png, &info, nullptr);
}

void ReadJpegAlone(const Bytes& file, tavix::canvas::Bitmap& bitmap) {
  jpeg_decompress_struct jpeg;
  jpeg_error_mgr errors;
  jpeg.err = jpeg_std_error(&errors);
  jpeg_create_decompress(&jpeg);
  jpeg_mem_src(&jpeg, file.data(), file.size());
  jpeg_read_header(&jpeg, TRUE);
  jpeg.out_color_space = JCS_EXT_BGRA;
  jpeg_start_decompress(&jpeg);
  while (jpeg.output_scanline < jpeg.output_height) {
    JSAMPROW row = bitmap.Row(static_cast<int>(jpeg.output_scanline));
    jpeg_read_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_decompress(&jpeg);
  jpeg_destroy_decompress(&jpeg);
}

void ReadGifAlone(const Bytes& file, tavix::canvas::Bitmap& bitmap) {
  const uint8_t* next = file.data();
  auto read = [](GifFileType* reader, GifByteType* data, int size) {
    auto* from = static_cast<const uint8_t**>(reader->UserData);
    std::copy_n(*from, size, data);
    *from += size;
    return size;
  };
  GifFileType* gif = DGifOpen(&next, read, nullptr);
  GifRecordType record;
  DGifGetRecordType(gif, &record);
  DGifGetImageDesc(gif);
  std::vector<GifPixelType> indexes(kPhotoWidth);
  for (int y = 0; y < kPhotoHeight; ++y) {
    DGifGetLine(gif, indexes.data(), kPhotoWidth);
    uint8_t* pixel = bitmap.Row(y);
    for (GifPixelType index : indexes) {
      const GifColorType& color = gif->SColorMap->Colors[index];
      *pixel++ = color.Blue;
      *pixel++ = color.Green;
      *pixel++ = color.Red;
      *pixel++ = 255;
    }
  }
  DGifCloseFile(gif, nullptr);
}

void ReadTiffAlone(const Bytes& file, tavix::canvas::Bitmap& bitmap) {
  struct Source {
    const Bytes& file;
    uint64_t position = 0;
  } source{file};
  TIFF* tiff = TIFFClientOpen(
      "image", "r", &source,
      [](thandle_t handle, void* data, tmsize_t size) {
        auto* from = static_cast<Source*>(handle);
        std::copy_n(from->file.data() + from->position, size, static_cast<uint8_t*>(data));
        from->position += size;
        return size;
      },
      [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; },
      [](thandle_t handle, toff_t offset, int) { return static_cast<Source*>(handle)->position = offset; },
      [](thandle_t) { return 0; }, [](thandle_t handle) -> toff_t { return static_cast<Source*>(handle)->file.size(); },
      [](thandle_t handle, void** base, toff_t* size) {
        const Bytes& bytes = static_cast<Source*>(handle)->file;
        *base = const_cast<uint8_t*>(bytes.data());
        *size = bytes.size();
        return 1;
      },
      [](thandle_t, void*, toff_t) {});
  TIFFReadRGBAImageOriented(tiff, kPhotoWidth, kPhotoHeight, reinterpret_cast<uint32_t*>(bitmap.Pixels()),
                            ORIENTATION_TOPLEFT, 0);
  TIFFClose(tiff);
}

double SecondsOf(const std::function<void()>& call) {
  auto start = std::chrono::steady_clock::now();
  call();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void LoadImage(benchmark::State& state, Bytes (*make)(), void (*read_alone)(const Bytes&, tavix::canvas::Bitmap&)) {
  Bytes file = make();
  double best = std::numeric_limits<double>::infinity();
  double best_alone = best;
  for (auto _ : state) {
    best_alone = std::min(best_alone, SecondsOf([&] {
                            tavix::canvas::Bitmap bitmap(kPhotoWidth, kPhotoHeight);
                            read_alone(file, bitmap);
                          }));
    double seconds = SecondsOf([&] {
      tavix::canvas::Bitmap bitmap;
      tavix::ImageDecoder::Decode(file, bitmap);
    });
    best = std::min(best, seconds);
    state.SetIterationTime(seconds);
  }
  state.counters["ratio"] = best / best_alone;
}

}  // namespace

BENCHMARK_CAPTURE(LoadImage, png, MakePng, ReadPngAlone)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, jpeg, MakeJpeg, ReadJpegAlone)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, gif, MakeGif, ReadGifAlone)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, tiff, MakeTiff, ReadTiffAlone)->UseManualTime()->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
