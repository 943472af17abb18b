#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

namespace tavix {

// Sizes, capacities and information words of QR Code, versions 1 to 40, and Micro QR, versions 1 to 4 (M1 to M4).
// Error-correction levels are numbered L 0, M 1, Q 2, H 3.

inline constexpr int kQrMaxVersion = 40;
inline constexpr int kMicroQrMaxVersion = 4;

// Modules along a side.
constexpr int QrSide(int version) { return 17 + 4 * version; }
constexpr int MicroQrSide(int version) { return 9 + 2 * version; }

// --- Codewords -------------------------------------------------------------------------------------------------------

// Each block is a Reed-Solomon code of its own. The short blocks come first.
struct QrBlocks {
  int ShortCount;
  int LongCount;           // blocks with one data codeword more
  int ShortDataCodewords;  // of one short block
  int CheckCodewords;      // of any block

  constexpr int Count() const { return ShortCount + LongCount; }
  constexpr int DataCodewords(int block) const { return ShortDataCodewords + (block >= ShortCount ? 1 : 0); }
  constexpr int TotalDataCodewords() const { return ShortDataCodewords * Count() + LongCount; }
};

QrBlocks GetQrBlocks(int version, int level);

// Data and check codewords together, the same for all levels.
int QrTotalCodewords(int version);

// The order in which the codewords of all blocks stand in the symbol. The blocks are thought one behind the other, each
// its data and then its check codewords; element k is the place, in that row, of the symbol's codeword k.
std::vector<uint16_t> QrCodewordOrder(int version, int level);

// A Micro QR symbol is one block: data, then check codewords of 8 bits. In M1 and M3 the last data codeword has 4 bits.
inline constexpr std::array<int, kMicroQrMaxVersion> kMicroQrTotalBits = {36, 80, 132, 192};
// By version and level; -1 where a version lacks the level. M1 can only detect errors and has no level but 0.
inline constexpr int kMicroQrDataBits[kMicroQrMaxVersion][4] = {
    {20, -1, -1, -1}, {40, 32, -1, -1}, {84, 68, -1, -1}, {128, 112, 80, -1}};

// --- Segments --------------------------------------------------------------------------------------------------------

// How the characters of a segment are written. The indicator in front of it is 1 << mode in 4 bits; in Micro QR the
// mode itself in version - 1 bits.
enum class QrMode { Numeric, Alphanumeric, Byte, Kanji };

// Width of the character count behind the indicator. For Micro QR -1 where a version lacks the mode.
int QrCountBits(int version, QrMode mode);
int MicroQrCountBits(int version, QrMode mode);

// The characters of alphanumeric mode, each at the place of its value.
inline constexpr std::string_view kQrAlphanumericCharacters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ $%*+-./:";

// --- Format and version information ----------------------------------------------------------------------------------

// Information words repeat their value in the highest bits and end with check bits, so that damaged ones can be told
// apart. The index is the value: for QR Code QrFormatValue, for Micro QR 4 * symbol number + mask.
extern const std::array<uint32_t, 32> kQrFormatWords;       // 15 bits
extern const std::array<uint32_t, 32> kMicroQrFormatWords;  // 15 bits
// The index is the version - 7; smaller symbols carry none.
inline constexpr int kQrFirstVersionWithWord = 7;
extern const std::array<uint32_t, 34> kQrVersionWords;  // 18 bits

constexpr int QrFormatValue(int level, int mask) { return (level ^ 1) << 3 | mask; }
constexpr int QrFormatLevel(int value) { return value >> 3 ^ 1; }
constexpr int QrFormatMask(int value) { return value & 7; }

}  // namespace tavix
