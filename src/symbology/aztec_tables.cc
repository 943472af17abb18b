#include "symbology/aztec_tables.h"

#include <algorithm>
#include <cstdlib>

namespace tavix {
namespace {

// The characters of the codes 1 up.
constexpr std::array<std::string_view, kAztecModeCount - 1> kCharacters = {
    " ABCDEFGHIJKLMNOPQRSTUVWXYZ",
    " abcdefghijklmnopqrstuvwxyz",
    " 0123456789,.",
    " \x01\x02\x03\x04\x05\x06\a\b\t\n\v\f\r\x1B\x1C\x1D\x1E\x1F@\\^_`|~\x7F",
};
constexpr std::array<std::string_view, 30> kPunctuation = {
    "\r", "\r\n", ". ", ", ", ": ", "!", "\"", "#", "$", "%", "&", "'", "(", ")", "*",
    "+",  ",",    "-",  ".",  "/",  ":", ";",  "<", "=", ">", "?", "[", "]", "{", "}",
};

// Without its grid a full symbol is a square of data modules around the bull's-eye, like a compact one.
int SideWithoutGrid(AztecFormat format) { return (format.IsCompact ? 11 : 14) + 4 * format.Layers; }

}  // namespace

std::string_view AztecText(AztecMode mode, int code) {
  const size_t index = static_cast<size_t>(code) - 1;  // code 0 has no text: it becomes the largest number
  if (mode == AztecMode::Punctuation) return index < kPunctuation.size() ? kPunctuation[index] : std::string_view();
  const std::string_view characters = kCharacters[static_cast<int>(mode)];
  return index < characters.size() ? characters.substr(index, 1) : std::string_view();
}

int AztecSide(AztecFormat format) {
  const int side = SideWithoutGrid(format);
  return format.IsCompact ? side : side + 1 + 2 * ((side / 2 - 1) / 15);
}

const GaloisField& AztecField(int layers) {
  switch (AztecCodewordBits(layers)) {
    case 6:
      return Gf64();
    case 8:
      return Gf256DataMatrix();
    case 10:
      return Gf1024();
    default:
      return Gf4096();
  }
}

std::optional<bool> IsAztecPatternDark(Point place, bool is_compact) {
  const int rings = is_compact ? 4 : 6;
  const int ring = std::max(std::abs(place.X), std::abs(place.Y));
  if (ring <= rings) return ring % 2 == 0;
  const bool is_on_grid = !is_compact && (place.X % 16 == 0 || place.Y % 16 == 0);
  return is_on_grid ? std::optional((place.X + place.Y) % 2 == 0) : std::nullopt;
}

std::vector<Point> AztecDataModules(AztecFormat format) {
  const int side = SideWithoutGrid(format);
  const int center = AztecSide(format) / 2;
  // The row or column of the symbol for one of the square without grid: a grid line lies in the middle and behind every
  // 15 more.
  auto place = [&](int i) {
    if (format.IsCompact) return i;
    const int from_center = i < side / 2 ? side / 2 - 1 - i : i - side / 2;
    const int distance = from_center + from_center / 15 + 1;
    return i < side / 2 ? center - distance : center + distance;
  };

  std::vector<Point> modules;
  modules.reserve(AztecDataModuleCount(format));
  for (int layer = 0; layer < format.Layers; ++layer) {
    const int first = 2 * layer;  // the outermost layer comes first
    const int last = side - 1 - first;
    const int length = last - first - 1;
    // Counterclockwise around the symbol, at each step the outer module and the inner one.
    for (int i = 0; i < length; ++i) {
      for (int k : {0, 1}) modules.push_back({place(first + k), place(first + i)});
    }
    for (int i = 0; i < length; ++i) {
      for (int k : {0, 1}) modules.push_back({place(first + i), place(last - k)});
    }
    for (int i = 0; i < length; ++i) {
      for (int k : {0, 1}) modules.push_back({place(last - k), place(last - i)});
    }
    for (int i = 0; i < length; ++i) {
      for (int k : {0, 1}) modules.push_back({place(last - i), place(first + k)});
    }
  }
  return modules;
}

std::vector<Point> AztecModeMessageModules(AztecFormat format) {
  const int center = AztecSide(format) / 2;
  const int radius = format.IsCompact ? 5 : 7;
  // Along each side, leaving out the corners with their marks and the grid line.
  std::vector<int> offsets;
  for (int offset = 2 - radius; offset <= radius - 2; ++offset) {
    if (format.IsCompact || offset != 0) offsets.push_back(offset);
  }

  std::vector<Point> modules;
  for (int offset : offsets) modules.push_back({center + offset, center - radius});
  for (int offset : offsets) modules.push_back({center + radius, center + offset});
  for (int offset : offsets) modules.push_back({center - offset, center + radius});
  for (int offset : offsets) modules.push_back({center - radius, center - offset});
  return modules;
}

}  // namespace tavix
