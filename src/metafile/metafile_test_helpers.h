#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

#include "metafile/emf/emf_record_type.h"
#include "metafile/wmf/wmf_record_type.h"

// Writers of small metafiles, for tests.

namespace tavix {

using Bytes = std::vector<uint8_t>;

inline void Append(Bytes& bytes, const Bytes& more) {
  for (uint8_t byte : more) bytes.push_back(byte);
}

// Numbers with as many bytes as their type has, little-endian, and whole blocks, one behind the other.
template <class... Fields>
Bytes Pack(const Fields&... fields) {
  Bytes bytes;
  [[maybe_unused]] auto append = [&](const auto& field) {
    if constexpr (std::is_same_v<std::decay_t<decltype(field)>, Bytes>) {
      Append(bytes, field);
    } else {
      const auto* start = reinterpret_cast<const uint8_t*>(&field);
      for (size_t i = 0; i < sizeof field; ++i) bytes.push_back(start[i]);
    }
  };
  (append(fields), ...);
  return bytes;
}

// The same with two bytes each, as WMF records have their coordinates.
template <class... Numbers>
Bytes PackWords(Numbers... numbers) {
  return Pack(static_cast<int16_t>(numbers)...);
}

// An EMF whose reference device has 10 pixels a millimetre. Its picture begins at (0, 0).
class EmfWriter {
 public:
  EmfWriter(int32_t width, int32_t height) : width_(width), height_(height) {}

  template <class... Fields>
  EmfWriter& Add(EmfRecordType type, const Fields&... fields) {
    return AddRecord(static_cast<uint32_t>(type), Pack(fields...));
  }
  EmfWriter& AddRecord(uint32_t type, Bytes fields) {
    while (fields.size() % 4 != 0) fields.push_back(0);
    Append(records_, Pack(type, static_cast<uint32_t>(fields.size() + 8), fields));
    return *this;
  }

  Bytes Finish() const {
    constexpr int32_t kHeaderSize = 88, kEndOfFile = 14;
    // Both edges of the frame belong to the picture.
    Bytes header = Pack(1, kHeaderSize, 0, 0, width_ - 1, height_ - 1, 0, 0, 10 * (width_ - 1), 10 * (height_ - 1),
                        0x464D4520, 0x10000, 0, 0, int16_t{1}, int16_t{0}, 0, 0, 0, 1000, 1000, 100, 100);
    return Pack(header, records_, kEndOfFile, 20, 0, 16, 20);
  }

 private:
  int32_t width_;
  int32_t height_;
  Bytes records_;
};

// Where the fields say what a record covers.
inline Bytes NoBounds() { return Bytes(16); }

class WmfWriter {
 public:
  template <class... Fields>
  WmfWriter& Add(WmfRecordType type, const Fields&... fields) {
    Bytes parameters = Pack(fields...);
    if (parameters.size() % 2 != 0) parameters.push_back(0);
    Append(records_, Pack(static_cast<uint32_t>(parameters.size() / 2 + 3), type, parameters));
    return *this;
  }

  // A file that says nothing of its size.
  Bytes Finish() const {
    constexpr int16_t kObjects = 8;
    Bytes header = Pack(int16_t{1}, int16_t{9}, int16_t{0x300}, 0, kObjects, 0, int16_t{0});
    return Pack(header, records_, 3, int16_t{0});
  }
  Bytes FinishPlaceable(int16_t left, int16_t top, int16_t right, int16_t bottom, int16_t units_per_inch = 96) const {
    Bytes header = Pack(0x9AC6CDD7, int16_t{0}, left, top, right, bottom, units_per_inch, 0);
    uint16_t checksum = 0;
    for (size_t i = 0; i < header.size(); i += 2) checksum ^= static_cast<uint16_t>(header[i] | header[i + 1] << 8);
    return Pack(header, checksum, Finish());
  }

 private:
  Bytes records_;
};

// A bitmap with one character a pixel, '1' for black and anything else for white.
struct TestDib {
  TestDib(const std::vector<std::string>& rows, int16_t bits) {
    auto width = static_cast<int32_t>(rows.front().size());
    auto height = static_cast<int32_t>(rows.size());
    Info = Pack(40, width, height, int16_t{1}, bits, 0, 0, 0, 0, bits == 1 ? 2 : 0, 0);
    if (bits == 1) Info = Pack(Info, 0x00000000, 0x00FFFFFF);
    for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
      Bytes stored((row->size() * bits + 31) / 32 * 4);
      for (size_t x = 0; x < row->size(); ++x) {
        bool is_white = (*row)[x] != '1';
        if (bits == 1) {
          stored[x / 8] |= static_cast<uint8_t>(is_white << (7 - x % 8));
        } else {
          std::memset(&stored[x * bits / 8], is_white ? 0xFF : 0, bits / 8);
        }
      }
      Append(Pixels, stored);
    }
  }

  Bytes Info;  // header and color table
  Bytes Pixels;
};

}  // namespace tavix
