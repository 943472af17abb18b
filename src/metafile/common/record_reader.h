#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>
#include <vector>

#include "base/exception.h"
#include "graphics/drawing_color.h"

namespace tavix {

// Reads the little-endian fields of a metafile's records, which lie one behind the other in the file's bytes.
//
// A single field may run over the end of its record into the bytes that follow; only at the end of the file it throws
// EndOfStreamException. Whatever a count in the file makes long, arrays, texts and blocks, ends with the record: no
// count costs more memory or time than the record has bytes.
class RecordReader {
 public:
  // The bytes must outlive the reader. Until a record is started, all of them count as one.
  explicit RecordReader(std::span<const uint8_t> file) : file_(file), record_end_(file.size()) {}

  uint64_t Length() const { return file_.size(); }
  uint64_t Position() const { return position_; }
  // Any position is allowed; there is nothing to read beyond the end.
  void SetPosition(uint64_t position) { position_ = position; }
  void Skip(uint64_t bytes) { position_ += bytes; }

  // The record that starts at `start` and claims `size` bytes. The position stays.
  void StartRecord(uint64_t start, uint64_t size) {
    record_start_ = start;
    record_end_ = std::min<uint64_t>(start + size, file_.size());
  }
  uint64_t RecordStart() const { return record_start_; }
  uint64_t RecordEnd() const { return record_end_; }
  // From the position to the end of the record; 0 behind it.
  uint64_t BytesLeft() const { return record_end_ - std::min(position_, record_end_); }

  template <typename Number>
  requires std::is_arithmetic_v<Number> Number Read() {
    if (position_ > file_.size() || file_.size() - position_ < sizeof(Number)) FailAtEnd();
    Number value;
    std::memcpy(&value, file_.data() + position_, sizeof value);
    position_ += sizeof value;
    return value;
  }

  // Red, green, blue and a byte without meaning: always opaque.
  DrawingColor ReadColorRef() {
    uint32_t bytes = Read<uint32_t>();
    return {0xFF000000 | (bytes & 0xFF) << 16 | (bytes & 0xFF00) | (bytes >> 16 & 0xFF)};
  }

  // At most `size` bytes, fewer where the record ends.
  std::span<const uint8_t> ReadBlock(uint64_t size) {
    uint64_t fitting = std::min(size, BytesLeft());
    std::span<const uint8_t> block = fitting == 0 ? std::span<const uint8_t>() : file_.subspan(position_, fitting);
    position_ += size;
    return block;
  }

  // `count` elements of `element_size` bytes in the file, each read by `read_element()`; fewer where the record ends,
  // none for a count below 1. Throws EndOfStreamException when they run past the end of the file.
  template <typename ReadElement>
  auto ReadArray(int64_t count, size_t element_size, ReadElement read_element) {
    std::vector<std::invoke_result_t<ReadElement>> elements;
    count = std::max<int64_t>(count, 0);
    if (count > 0 && (position_ > file_.size() || (file_.size() - position_) / element_size < uint64_t(count))) {
      FailAtEnd();
    }
    uint64_t fitting = std::min<uint64_t>(count, BytesLeft() / element_size);
    elements.reserve(fitting);
    for (uint64_t i = 0; i < fitting; ++i) elements.push_back(read_element());
    position_ += (count - fitting) * element_size;
    return elements;
  }
  // Numbers of the width `Stored` in the file.
  template <typename Stored, typename Number = Stored>
  std::vector<Number> ReadNumbers(int64_t count) {
    return ReadArray(count, sizeof(Stored), [this] { return static_cast<Number>(Read<Stored>()); });
  }

 private:
  [[noreturn]] static void FailAtEnd() { throw EndOfStreamException("The metafile ends inside a record."); }

  std::span<const uint8_t> file_;
  uint64_t position_ = 0;
  uint64_t record_start_ = 0;
  uint64_t record_end_;
};

}  // namespace tavix
