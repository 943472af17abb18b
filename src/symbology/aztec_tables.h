#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <vector>

#include "base/galois_field.h"
#include "base/point.h"

namespace tavix {

// ---- From codes to text ----

// Text is written in codes whose meaning depends on the mode. It begins in Upper.
enum class AztecMode { Upper, Lower, Digit, Mixed, Punctuation };
inline constexpr int kAztecModeCount = 5;

constexpr int AztecCodeBits(AztecMode mode) { return mode == AztecMode::Digit ? 4 : 5; }

// The one or two characters that a code stands for; empty for a code with another role.
std::string_view AztecText(AztecMode mode, int code);

// In Upper, Lower and Mixed: bytes follow. Their number stands in 5 bits, or, less 31, in 11 bits behind five zeros.
inline constexpr int kAztecBinaryShift = 31;

// A code that changes the mode: for good (latch), or for the next code only (shift).
struct AztecModeChange {
  AztecMode From;
  int Code;
  AztecMode To;
  bool IsShift;
};

inline constexpr std::array<AztecModeChange, 16> kAztecModeChanges = {{
    {AztecMode::Upper, 0, AztecMode::Punctuation, true},
    {AztecMode::Upper, 28, AztecMode::Lower, false},
    {AztecMode::Upper, 29, AztecMode::Mixed, false},
    {AztecMode::Upper, 30, AztecMode::Digit, false},
    {AztecMode::Lower, 0, AztecMode::Punctuation, true},
    {AztecMode::Lower, 28, AztecMode::Upper, true},
    {AztecMode::Lower, 29, AztecMode::Mixed, false},
    {AztecMode::Lower, 30, AztecMode::Digit, false},
    {AztecMode::Digit, 0, AztecMode::Punctuation, true},
    {AztecMode::Digit, 14, AztecMode::Upper, false},
    {AztecMode::Digit, 15, AztecMode::Upper, true},
    {AztecMode::Mixed, 0, AztecMode::Punctuation, true},
    {AztecMode::Mixed, 28, AztecMode::Lower, false},
    {AztecMode::Mixed, 29, AztecMode::Upper, false},
    {AztecMode::Mixed, 30, AztecMode::Punctuation, false},
    {AztecMode::Punctuation, 31, AztecMode::Upper, false},
}};

// ---- From modules to codewords ----

// The data lies in layers, two modules thick, around the bull's-eye and the mode message. Full symbols have a grid of
// alternating modules besides: every 16th row and column from the center on.
struct AztecFormat {
  bool IsCompact;
  int Layers;  // 1 to 4 compact, 1 to 32 full
};

// Modules along a side.
int AztecSide(AztecFormat format);

constexpr int AztecCodewordBits(int layers) { return layers <= 2 ? 6 : layers <= 8 ? 8 : layers <= 22 ? 10 : 12; }
const GaloisField& AztecField(int layers);

// How many modules the layers have.
constexpr int AztecDataModuleCount(AztecFormat format) {
  return ((format.IsCompact ? 88 : 112) + 16 * format.Layers) * format.Layers;
}

// Whether a module is dark that is the same in all compact or in all full symbols, however they are turned: one of the
// bull's-eye or of the grid. Nothing for all others. The place is counted from the center.
std::optional<bool> IsAztecPatternDark(Point place, bool is_compact);

// The modules of the layers in the order of their bits. The codewords end with the last module; the few modules in
// front of the first codeword are unused.
std::vector<Point> AztecDataModules(AztecFormat format);

// The modules of the mode message in the order of its bits: clockwise around the bull's-eye, from its upper left
// corner.
std::vector<Point> AztecModeMessageModules(AztecFormat format);

}  // namespace tavix
