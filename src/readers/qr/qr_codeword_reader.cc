#include "readers/qr/qr_codeword_reader.h"

#include <span>

#include "base/reed_solomon_decoder.h"
#include "symbology/qr_layout.h"
#include "symbology/qr_tables.h"

namespace tavix {

std::optional<std::vector<uint8_t>> ReadQrCodewords(const ModuleMatrix& modules, int version, QrFormat format,
                                                    ErrorCorrection correction) {
  // The codewords, block by block.
  std::vector<int> codewords(QrTotalCodewords(version));
  const std::vector<Point> places = QrDataModules(version);
  const Point* place = places.data();
  for (uint16_t index : QrCodewordOrder(version, format.Level)) {
    int codeword = 0;
    for (int bit = 0; bit < 8; ++bit, ++place) {
      codeword = 2 * codeword + (modules.Row(place->Y)[place->X] ^ QrMaskInverts(format.Mask, place->X, place->Y));
    }
    codewords[index] = codeword;
  }

  const QrBlocks blocks = GetQrBlocks(version, format.Level);
  const ReedSolomonDecoder decoder(Gf256Qr(), 0);
  std::vector<uint8_t> data;
  data.reserve(blocks.TotalDataCodewords());
  std::span<int> rest = codewords;
  for (int i = 0; i < blocks.Count(); ++i) {
    const int data_count = blocks.DataCodewords(i);
    const std::span<int> block = rest.first(data_count + blocks.CheckCodewords);
    rest = rest.subspan(block.size());
    if (correction == ErrorCorrection::On && !decoder.Decode(block, blocks.CheckCodewords)) return std::nullopt;
    data.insert(data.end(), block.begin(), block.begin() + data_count);
  }
  return data;
}

std::optional<BitStream> ReadMicroQrBits(const ModuleMatrix& modules, int version, int level, int mask) {
  const int data_bits = kMicroQrDataBits[version - 1][level];
  const int data_count = (data_bits + 7) / 8;
  const int check_count = (kMicroQrTotalBits[version - 1] - data_bits) / 8;
  // The last data codeword may have 4 bits; they are its upper ones.
  std::vector<int> codewords(data_count + check_count);
  int index = 0;
  for (Point place : MicroQrDataModules(version)) {
    const int bit = modules.Row(place.Y)[place.X] ^ QrMaskInverts(kMicroQrMasks[mask], place.X, place.Y);
    const int position = index < data_bits ? index : index - data_bits + 8 * data_count;
    codewords[position / 8] |= bit << (7 - position % 8);
    ++index;
  }

  const std::vector<int> read = codewords;
  if (!ReedSolomonDecoder(Gf256Qr(), 0).Decode(codewords, check_count)) return std::nullopt;
  if (version == 1 && codewords != read) return std::nullopt;
  const int unused_bits = 8 * data_count - data_bits;
  if (codewords[data_count - 1] % (1 << unused_bits) != 0) return std::nullopt;
  return BitStream({codewords.begin(), codewords.begin() + data_count}, data_bits);
}

}  // namespace tavix
