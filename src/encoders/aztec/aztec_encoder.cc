#include "encoders/aztec/aztec_encoder.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <span>
#include <vector>

#include "base/exception.h"
#include "base/reed_solomon_encoder.h"
#include "encoders/aztec/aztec_high_level_encoder.h"
#include "symbology/aztec_tables.h"

namespace tavix {
namespace {

// No code writes more than two characters in 5 bits, and the largest symbol has 19,968: longer texts need no search.
constexpr size_t kMaxLength = 8000;

// The mode message of a compact symbol counts no more data codewords.
constexpr size_t kMaxCompactCodewords = 64;

// Bits as codewords. One whose bits would all be equal, or all but the last, gets a last bit of its own that differs,
// so that no area of one color hides the modules. The last codeword is filled up with ones.
std::vector<int> StuffBits(const std::vector<uint8_t>& bits, int codeword_bits) {
  const int all_but_last = (1 << codeword_bits) - 2;
  std::vector<int> codewords;
  for (size_t i = 0; i < bits.size();) {
    int codeword = 0;
    for (int j = 0; j < codeword_bits; ++j, ++i) codeword = codeword << 1 | (i < bits.size() ? bits[i] : 1);
    const int leading = codeword & all_but_last;
    if (leading == 0 || leading == all_but_last) {
      codeword = leading == 0 ? 1 : all_but_last;
      --i;
    }
    codewords.push_back(codeword);
  }
  return codewords;
}

struct SymbolData {
  AztecFormat Format;
  std::vector<int> Codewords;  // without error correction
};

// The smallest symbol, or the requested one, that has room for the text and `check_bits` of error correction.
SymbolData FitIntoSymbol(const std::vector<uint8_t>& bits, int check_bits, int layers) {
  std::vector<AztecFormat> formats;
  if (layers == 0) {
    for (int i = 1; i <= 4; ++i) formats.push_back({true, i});
    for (int i = 4; i <= 32; ++i) formats.push_back({false, i});
  } else {
    formats.push_back({layers < 0, std::abs(layers)});
  }

  for (AztecFormat format : formats) {
    const int room = AztecDataModuleCount(format);
    if (static_cast<int>(bits.size()) + check_bits > room) continue;
    const int codeword_bits = AztecCodewordBits(format.Layers);
    std::vector<int> codewords = StuffBits(bits, codeword_bits);
    if (format.IsCompact && codewords.size() > kMaxCompactCodewords) continue;
    const int free_codewords = room / codeword_bits - static_cast<int>(codewords.size());
    if (free_codewords * codeword_bits >= check_bits) return {format, std::move(codewords)};
  }
  throw ArgumentException("Aztec: a text of " + std::to_string(bits.size()) + " bits with " +
                          std::to_string(check_bits) + " bits of error correction does not fit into " +
                          (layers == 0 ? "any symbol." : "a symbol with AztecLayers " + std::to_string(layers) + "."));
}

void AppendCheckCodewords(std::vector<int>& codewords, const GaloisField& field, int count) {
  const std::vector<int> check = ReedSolomonEncoder(field, 1, count).Encode(codewords);
  codewords.insert(codewords.end(), check.begin(), check.end());
}

// Layers and number of data codewords, in codewords of 4 bits.
std::vector<int> MakeModeMessage(const SymbolData& data) {
  const int layers = data.Format.Layers - 1;
  const int count = static_cast<int>(data.Codewords.size()) - 1;
  const int value = data.Format.IsCompact ? layers << 6 | count : layers << 11 | count;
  std::vector<int> codewords;
  for (int shift = data.Format.IsCompact ? 4 : 12; shift >= 0; shift -= 4) codewords.push_back(value >> shift & 15);
  AppendCheckCodewords(codewords, Gf16(), data.Format.IsCompact ? 5 : 6);
  return codewords;
}

// Bull's-eye, orientation marks and grid; the place is counted from the center.
bool IsDarkInEverySymbol(int x, int y, bool is_compact) {
  const int radius = is_compact ? 5 : 7;  // of the mode message, at whose corners the marks are
  if (std::max(std::abs(x), std::abs(y)) == radius && std::min(std::abs(x), std::abs(y)) >= radius - 1) {
    return (x < 0 && y < 0) || (x == radius && y < 0) || (x == radius && y == radius - 1);
  }
  return IsAztecPatternDark({x, y}, is_compact).value_or(false);
}

}  // namespace

std::string AztecEncoder::Encode(std::u16string_view bytes, int error_correction, int layers) {
  if (layers < -4 || layers > 32) {
    throw ArgumentException("Aztec: AztecLayers must be -4 to 32: " + std::to_string(layers) + ".");
  }
  if (bytes.empty() || bytes.size() > kMaxLength) {
    throw ArgumentException("Aztec: a text of " + std::to_string(bytes.size()) +
                            " bytes does not fit into any symbol.");
  }
  const std::vector<uint8_t> bits = AztecHighLevelEncoder::Encode(bytes);
  const int check_bits = static_cast<int>(bits.size()) * error_correction / 100 + 11;
  SymbolData data = FitIntoSymbol(bits, check_bits, layers);
  const AztecFormat format = data.Format;
  const std::vector<int> mode_message = MakeModeMessage(data);

  const int codeword_bits = AztecCodewordBits(format.Layers);
  const std::vector<Point> modules = AztecDataModules(format);
  const size_t codeword_count = modules.size() / codeword_bits;
  AppendCheckCodewords(data.Codewords, AztecField(format.Layers),
                       static_cast<int>(codeword_count - data.Codewords.size()));

  const int side = AztecSide(format);
  std::string pattern;
  pattern.reserve(static_cast<size_t>(side) * (side + 1));
  for (int y = 0; y < side; ++y) {
    for (int x = 0; x < side; ++x) {
      pattern += IsDarkInEverySymbol(x - side / 2, y - side / 2, format.IsCompact) ? '1' : '0';
    }
    pattern += '\n';
  }
  auto draw = [&](std::span<const Point> places, const std::vector<int>& codewords, int width) {
    for (size_t i = 0; i < places.size(); ++i) {
      const bool is_dark = codewords[i / width] >> (width - 1 - i % width) & 1;
      if (is_dark) pattern[static_cast<size_t>(places[i].Y) * (side + 1) + places[i].X] = '1';
    }
  };
  draw(AztecModeMessageModules(format), mode_message, 4);
  draw(std::span(modules).subspan(modules.size() % codeword_bits), data.Codewords, codeword_bits);
  return pattern;
}

}  // namespace tavix
