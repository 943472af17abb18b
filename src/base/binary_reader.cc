#include "base/binary_reader.h"

#include "base/exception.h"

namespace tavix {
namespace {

[[noreturn]] void ThrowEnd(size_t count) {
  throw EndOfStreamException("The stream ends before the " + std::to_string(count) + " bytes that are read next.");
}

}  // namespace

void BinaryReader::ReadInto(void* data, size_t size) {
  auto* bytes = static_cast<uint8_t*>(data);
  for (size_t done = 0; done < size;) {
    size_t count = stream_.Read(bytes + done, size - done);
    if (count == 0) ThrowEnd(size);
    done += count;
  }
}

void BinaryReader::RequireBytes(size_t count) const {
  int64_t left = stream_.Length() - stream_.Position();
  if (left < 0 || count > static_cast<uint64_t>(left)) ThrowEnd(count);
}

uint32_t BinaryReader::ReadUInt24BigEndian() {
  uint8_t bytes[3];
  ReadInto(bytes, sizeof bytes);
  return uint32_t{bytes[0]} << 16 | uint32_t{bytes[1]} << 8 | bytes[2];
}

std::vector<uint8_t> BinaryReader::ReadBytes(size_t count) {
  RequireBytes(count);
  std::vector<uint8_t> bytes(count);
  ReadInto(bytes.data(), count);
  return bytes;
}

std::string BinaryReader::ReadByteChars(size_t count) {
  RequireBytes(count);
  std::string text(count, '\0');
  ReadInto(text.data(), count);
  return text;
}

}  // namespace tavix
