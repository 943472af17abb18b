#include <tuple>

#include "graphics/formats/byte_view.h"
#include "graphics/formats/codecs.h"

namespace tavix {

void DecodeIco(std::span<const uint8_t> file, DecoderOutput& output) {
  // The same icon in several sizes: the largest counts, and among equals the one with the most colours.
  ByteView view(file);
  std::tuple<int, int> best{0, 0};
  uint64_t best_entry = 0;
  for (uint64_t i = 0; i < view.Little16(4); ++i) {
    uint64_t entry = 6 + 16 * i;
    auto side = [&](uint64_t at) { return view.U8(at) == 0 ? 256 : view.U8(at); };
    std::tuple<int, int> rank{side(entry) * side(entry + 1), view.Little16(entry + 6)};
    if (rank > best) {
      best = rank;
      best_entry = entry;
    }
  }

  std::span<const uint8_t> picture = view.From(view.Little32(best_entry + 12), view.Little32(best_entry + 8));
  if (ImageFormatSniffer::DetectFormatOfBytes(picture) == ImageFormat::Png) {
    DecodePng(picture, output);
  } else {
    DecodeIconBitmap(picture, output);
  }
}

}  // namespace tavix
