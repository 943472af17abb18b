#include "encoders/aztec/aztec_high_level_encoder.h"

#include <algorithm>
#include <array>

#include "symbology/aztec_tables.h"

namespace tavix {
namespace {

// A binary shift takes 5 bits and the length of up to 31 bytes another 5. For more than 62 bytes one long length is
// shorter: 5 zeros and 11 bits that count from 31 on.
constexpr int kMaxShortRun = 31;
constexpr int kShiftAndLengthBits = 10;
constexpr int kMaxLongRun = 31 + 2047;

struct Code {
  int Value = 0;
  int Bits = 0;  // 0: there is no such code
};

constexpr int Index(AztecMode mode) { return static_cast<int>(mode); }

using CodesBetweenModes = std::array<std::array<Code, kAztecModeCount>, kAztecModeCount>;

constexpr CodesBetweenModes FindChanges(bool shifts) {
  CodesBetweenModes codes{};
  for (const AztecModeChange& change : kAztecModeChanges) {
    if (change.IsShift != shifts) continue;
    codes[Index(change.From)][Index(change.To)] = {change.Code, AztecCodeBits(change.From)};
  }
  return codes;
}

constexpr CodesBetweenModes kShifts = FindChanges(true);

// Where no code latches from one mode to another, the shortest way over other modes.
constexpr CodesBetweenModes kLatches = [] {
  CodesBetweenModes latches = FindChanges(false);
  for (int via = 0; via < kAztecModeCount; ++via) {
    for (int from = 0; from < kAztecModeCount; ++from) {
      for (int to = 0; to < kAztecModeCount; ++to) {
        const Code first = latches[from][via];
        const Code second = latches[via][to];
        Code& direct = latches[from][to];
        if (from == to || first.Bits == 0 || second.Bits == 0) continue;
        if (direct.Bits != 0 && direct.Bits <= first.Bits + second.Bits) continue;
        direct = {first.Value << second.Bits | second.Value, first.Bits + second.Bits};
      }
    }
  }
  return latches;
}();

// The code of each byte in each mode, 0 where the mode lacks it.
using CodeTable = std::array<std::array<uint8_t, 256>, kAztecModeCount>;

const CodeTable& Codes() {
  static const CodeTable codes = [] {
    CodeTable table{};
    for (int mode = 0; mode < kAztecModeCount; ++mode) {
      for (int code = 1; code < 32; ++code) {
        const std::string_view text = AztecText(static_cast<AztecMode>(mode), code);
        if (text.size() == 1) table[mode][static_cast<uint8_t>(text[0])] = static_cast<uint8_t>(code);
      }
    }
    return table;
  }();
  return codes;
}

// The punctuation code for two characters at once, 0 when there is none.
int FindPairCode(std::u16string_view text) {
  if (text.size() < 2) return 0;
  for (int code = 1; code < 32; ++code) {
    const std::string_view pair = AztecText(AztecMode::Punctuation, code);
    if (pair.size() == 2 && pair[0] == text[0] && pair[1] == text[1]) return code;
  }
  return 0;
}

// A piece of the result: codes, or the bytes of a binary shift. Ways that begin alike share their first pieces.
struct Piece {
  int Before;  // the index of the piece before it, -1 for none
  int Value;   // of bytes: where they begin in the text
  int Bits;    // 0 for bytes
  int ByteCount;
};

// One way to write the text read so far.
struct State {
  int LastPiece;
  AztecMode Mode;
  int ByteCount;  // bytes of a binary shift that may go on; they are no piece yet
  int BitCount;   // of all, these bytes included

  bool IsBetterThanOrEqualTo(const State& other) const {
    int cost = BitCount + kLatches[Index(Mode)][Index(other.Mode)].Bits;
    // If more bytes follow, the other way may save a binary shift: it is in one, or is farther from the end of one.
    if (other.ByteCount > 0 && (ByteCount == 0 || ByteCount > other.ByteCount)) cost += kShiftAndLengthBits;
    return cost <= other.BitCount;
  }
};

// Follows all ways to write the text at once and drops, character by character, those that another one beats.
class Search {
 public:
  explicit Search(std::u16string_view text) : text_(text) {}

  std::vector<uint8_t> Run() {
    const int length = static_cast<int>(text_.size());
    std::vector<State> previous;
    for (int i = 0; i < length;) {
      previous.swap(states_);
      states_.clear();
      const int pair_code = FindPairCode(text_.substr(i, 2));
      for (const State& state : previous) {
        if (pair_code != 0) {
          AddPair(state, i, pair_code);
        } else {
          AddCharacter(state, i);
        }
      }
      i += pair_code != 0 ? 2 : 1;
    }
    const State& shortest = *std::min_element(states_.begin(), states_.end(),
                                              [](const State& a, const State& b) { return a.BitCount < b.BitCount; });
    return Write(EndBinaryShift(shortest, length));
  }

 private:
  void AddCharacter(const State& state, int position) {
    const char16_t byte = text_[position];
    const bool mode_has_byte = codes_[Index(state.Mode)][byte] != 0;
    const State ended = EndBinaryShift(state, position);
    for (int i = 0; i < kAztecModeCount; ++i) {
      const int code = codes_[i][byte];
      if (code == 0) continue;
      const AztecMode mode = static_cast<AztecMode>(i);
      // A mode that has the character is left only for one with shorter codes.
      if (!mode_has_byte || mode == state.Mode || mode == AztecMode::Digit) Keep(LatchAndAppend(ended, mode, code));
      if (!mode_has_byte && kShifts[Index(state.Mode)][i].Bits != 0) Keep(ShiftAndAppend(ended, mode, code));
    }
    if (state.ByteCount > 0 || !mode_has_byte) Keep(AddByte(state, position));
  }

  void AddPair(const State& state, int position, int code) {
    const State ended = EndBinaryShift(state, position);
    Keep(LatchAndAppend(ended, AztecMode::Punctuation, code));
    if (state.Mode != AztecMode::Punctuation) Keep(ShiftAndAppend(ended, AztecMode::Punctuation, code));
    // Digit has the full stop, the comma and the space, one by one.
    const int first = codes_[Index(AztecMode::Digit)][text_[position]];
    const int second = codes_[Index(AztecMode::Digit)][text_[position + 1]];
    if (first != 0 && second != 0) {
      Keep(LatchAndAppend(LatchAndAppend(ended, AztecMode::Digit, first), AztecMode::Digit, second));
    }
    if (state.ByteCount > 0) Keep(AddByte(AddByte(state, position), position + 1));
  }

  // Adds a state to the list unless one there beats it, and drops those that it beats. The others keep their order: of
  // equally short ways the first one is drawn.
  void Keep(const State& state) {
    for (const State& other : states_) {
      if (other.IsBetterThanOrEqualTo(state)) return;
    }
    std::erase_if(states_, [&](const State& other) { return state.IsBetterThanOrEqualTo(other); });
    states_.push_back(state);
  }

  // What follows takes a state and returns the one behind the step.

  State Append(State state, const Piece& piece) {
    state.LastPiece = static_cast<int>(pieces_.size());
    state.BitCount += piece.Bits;
    pieces_.push_back(piece);
    return state;
  }

  // Writes a code of `mode` behind the codes that lead there.
  State AppendCode(const State& state, Code change, AztecMode mode, int code) {
    const int bits = AztecCodeBits(mode);
    return Append(state, {state.LastPiece, change.Value << bits | code, change.Bits + bits, 0});
  }

  State ShiftAndAppend(const State& state, AztecMode mode, int code) {
    return AppendCode(state, kShifts[Index(state.Mode)][Index(mode)], mode, code);
  }

  State LatchAndAppend(const State& state, AztecMode mode, int code) {
    State next = AppendCode(state, kLatches[Index(state.Mode)][Index(mode)], mode, code);
    next.Mode = mode;
    return next;
  }

  State AddByte(State state, int position) {
    if (state.Mode == AztecMode::Punctuation || state.Mode == AztecMode::Digit) {
      const Code latch = kLatches[Index(state.Mode)][Index(AztecMode::Upper)];
      state = Append(state, {state.LastPiece, latch.Value, latch.Bits, 0});
      state.Mode = AztecMode::Upper;
    }
    state.BitCount += 8;
    if (state.ByteCount == 0 || state.ByteCount == kMaxShortRun) state.BitCount += kShiftAndLengthBits;
    // One long length in place of two short ones.
    if (state.ByteCount == 2 * kMaxShortRun) ++state.BitCount;
    ++state.ByteCount;
    return state.ByteCount == kMaxLongRun ? EndBinaryShift(state, position + 1) : state;
  }

  State EndBinaryShift(State state, int position) {
    if (state.ByteCount == 0) return state;
    const Piece bytes = {state.LastPiece, position - state.ByteCount, 0, state.ByteCount};
    state.ByteCount = 0;
    return Append(state, bytes);
  }

  std::vector<uint8_t> Write(const State& state) const {
    std::vector<const Piece*> pieces;
    for (int i = state.LastPiece; i >= 0; i = pieces_[i].Before) pieces.push_back(&pieces_[i]);

    std::vector<uint8_t> bits;
    bits.reserve(state.BitCount);
    auto write = [&](int value, int count) {
      while (count-- > 0) bits.push_back(value >> count & 1);
    };
    auto write_bytes = [&](int start, int count) {
      for (char16_t byte : text_.substr(start, count)) write(byte, 8);
    };
    for (auto i = pieces.rbegin(); i != pieces.rend(); ++i) {
      const Piece& piece = **i;
      if (piece.ByteCount > 2 * kMaxShortRun) {
        write(kAztecBinaryShift, 5);
        write(piece.ByteCount - kMaxShortRun, 16);
        write_bytes(piece.Value, piece.ByteCount);
        continue;
      }
      write(piece.Value, piece.Bits);
      for (int done = 0; done < piece.ByteCount; done += kMaxShortRun) {
        const int count = std::min(piece.ByteCount - done, kMaxShortRun);
        write(kAztecBinaryShift, 5);
        write(count, 5);
        write_bytes(piece.Value + done, count);
      }
    }
    return bits;
  }

  const std::u16string_view text_;
  const CodeTable& codes_ = Codes();
  std::vector<State> states_ = {{-1, AztecMode::Upper, 0, 0}};
  std::vector<Piece> pieces_;
};

}  // namespace

std::vector<uint8_t> AztecHighLevelEncoder::Encode(std::u16string_view bytes) { return Search(bytes).Run(); }

}  // namespace tavix
