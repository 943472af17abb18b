#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "base/stream.h"

namespace tavix {

// Bytes in memory. Expandable streams grow as they are written; fixed ones hold a copy of the caller's bytes, whose
// count they never exceed.
class MemoryStream : public Stream {
 public:
  MemoryStream() = default;
  explicit MemoryStream(std::span<const uint8_t> fixed_bytes);
  explicit MemoryStream(std::vector<uint8_t> fixed_bytes);

  bool CanRead() const override { return open_; }
  bool CanSeek() const override { return open_; }
  bool CanWrite() const override { return open_; }
  int64_t Length() const override;
  int64_t Position() const override;
  void SetPosition(int64_t position) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  void SetLength(int64_t length) override;
  size_t Read(void* data, size_t size) override;
  void Write(const void* data, size_t size) override;
  void Flush() override {}
  void Close() override;
  using Stream::CopyTo;
  void CopyTo(Stream& destination, int32_t buffer_size) override;

  // All bytes, wherever the position is. Valid until the stream is written or closed.
  std::span<const uint8_t> Bytes() const;

 private:
  void RequireOpen() const;

  std::vector<uint8_t> bytes_;
  int64_t position_ = 0;
  int64_t capacity_ = -1;  // -1: expandable
  bool open_ = true;
};

}  // namespace tavix
