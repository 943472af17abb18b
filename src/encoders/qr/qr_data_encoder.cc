#include "encoders/qr/qr_data_encoder.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/exception.h"
#include "base/reed_solomon_encoder.h"
#include "encoders/common/character_checks.h"
#include "symbology/qr_tables.h"

namespace tavix {
namespace {

// Characters are packed in groups; a last, shorter group takes fewer bits.
struct GroupWidths {
  int Characters;
  int Bits[4];  // for a group of 0, 1, 2, 3 characters
};

constexpr GroupWidths kGroups[] = {
    {3, {0, 4, 7, 10}},  // digits
    {2, {0, 6, 11, 0}},  // alphanumeric
    {1, {0, 8, 0, 0}},   // bytes
};

const GroupWidths& GroupsOf(QrMode mode) { return kGroups[static_cast<int>(mode)]; }

// Highest bit first.
class BitWriter {
 public:
  void Write(size_t value, int width) {
    for (int bit = width; bit-- > 0;) {
      if (bit_count_ % 8 == 0) bytes_.push_back(0);
      bytes_.back() |= static_cast<uint8_t>((value >> bit & 1) << (7 - bit_count_ % 8));
      ++bit_count_;
    }
  }

  size_t BitCount() const { return bit_count_; }
  // Bits that fill no whole byte are followed by zeros.
  std::vector<uint8_t> TakeBytes() { return std::move(bytes_); }

 private:
  std::vector<uint8_t> bytes_;
  size_t bit_count_ = 0;
};

QrMode ChooseMode(std::u16string_view text, QRCodeDataMode requested) {
  if (requested == QRCodeDataMode::Byte || !CharacterChecks::IsAlphanumericText(text, false)) return QrMode::Byte;
  const bool is_numeric = requested != QRCodeDataMode::AlphaNumber && CharacterChecks::IsAllDigits(text);
  return is_numeric ? QrMode::Numeric : QrMode::Alphanumeric;
}

size_t TextBits(size_t length, QrMode mode) {
  const GroupWidths& groups = GroupsOf(mode);
  return length / groups.Characters * groups.Bits[groups.Characters] + groups.Bits[length % groups.Characters];
}

size_t SegmentBits(size_t length, QrMode mode, int version) {
  return 4 + QrCountBits(version, mode) + TextBits(length, mode);
}

size_t DataBits(int version, int level) { return size_t{8} * GetQrBlocks(version, level).TotalDataCodewords(); }

[[noreturn]] void ThrowTooLong(size_t length, QrMode mode, int level) {
  static constexpr const char* kCharacters[] = {"digits", "alphanumeric characters", "bytes"};
  size_t longest = 0;
  while (SegmentBits(longest + 1, mode, kQrMaxVersion) <= DataBits(kQrMaxVersion, level)) ++longest;
  throw InvalidCodeException("QRCode: " + std::to_string(length) + " " + kCharacters[static_cast<int>(mode)] +
                             " are too many; with error correction " + "LMQH"[level] + " a symbol holds " +
                             std::to_string(longest) + ".");
}

// 0 when no version holds the text.
int ChooseVersion(size_t length, QrMode mode, int level) {
  for (int version = 1; version <= kQrMaxVersion; ++version) {
    if (SegmentBits(length, mode, version) <= DataBits(version, level)) return version;
  }
  return 0;
}

void WriteText(BitWriter& bits, std::u16string_view text, QrMode mode) {
  const GroupWidths& groups = GroupsOf(mode);
  for (size_t start = 0; start < text.size(); start += groups.Characters) {
    const std::u16string_view group = text.substr(start, groups.Characters);
    size_t value = 0;
    for (char16_t character : group) {
      switch (mode) {
        case QrMode::Numeric:
          value = 10 * value + character - u'0';
          break;
        case QrMode::Alphanumeric:
          value = 45 * value + kQrAlphanumericCharacters.find(static_cast<char>(character));
          break;
        default:
          value = character;
          break;
      }
    }
    bits.Write(value, groups.Bits[group.size()]);
  }
}

std::vector<uint8_t> WriteData(std::u16string_view text, QrMode mode, int version, int level) {
  const size_t capacity = DataBits(version, level);
  BitWriter bits;
  bits.Write(size_t{1} << static_cast<int>(mode), 4);
  bits.Write(text.size(), QrCountBits(version, mode));
  WriteText(bits, text, mode);

  // Four zeros end the data. A symbol without room for them needs no end.
  bits.Write(0, static_cast<int>(std::min<size_t>(4, capacity - bits.BitCount())));
  std::vector<uint8_t> codewords = bits.TakeBytes();
  for (uint8_t pad = 0b11101100; codewords.size() < capacity / 8; pad ^= 0b11101100 ^ 0b00010001) {
    codewords.push_back(pad);
  }
  return codewords;
}

// Adds the check codewords and brings all into the order of the symbol.
std::vector<uint8_t> Protect(const std::vector<uint8_t>& data, int version, int level) {
  const QrBlocks blocks = GetQrBlocks(version, level);
  const ReedSolomonEncoder encoder(Gf256Qr(), 0, blocks.CheckCodewords);
  std::vector<uint8_t> block_after_block;
  block_after_block.reserve(QrTotalCodewords(version));
  auto next = data.begin();
  for (int i = 0; i < blocks.Count(); ++i) {
    const std::vector<int> block(next, next + blocks.DataCodewords(i));
    next += blocks.DataCodewords(i);
    block_after_block.insert(block_after_block.end(), block.begin(), block.end());
    for (int check : encoder.Encode(block)) block_after_block.push_back(static_cast<uint8_t>(check));
  }

  std::vector<uint8_t> codewords;
  codewords.reserve(block_after_block.size());
  for (uint16_t place : QrCodewordOrder(version, level)) codewords.push_back(block_after_block[place]);
  return codewords;
}

}  // namespace

QrSymbolData EncodeQrData(std::u16string_view text, QRCodeDataMode requested_mode, QRCodeECL error_correction) {
  const int level = static_cast<int>(error_correction);
  const QrMode mode = ChooseMode(text, requested_mode);
  const int version = ChooseVersion(text.size(), mode, level);
  if (version == 0) ThrowTooLong(text.size(), mode, level);
  return {version, Protect(WriteData(text, mode, version, level), version, level)};
}

bool FitsQrCode(std::u16string_view text, QRCodeDataMode requested_mode, QRCodeECL error_correction) {
  return ChooseVersion(text.size(), ChooseMode(text, requested_mode), static_cast<int>(error_correction)) > 0;
}

}  // namespace tavix
