#include "exports/marshalling.h"

#include <cstdlib>
#include <cstring>
#include <limits>
#include <mutex>
#include <unordered_set>

#include "base/stream.h"
#include "base/utf.h"

namespace tavix {
namespace {

// Every buffer that callers have not freed yet: freeing one twice, or one of another owner, does nothing.
struct Allocations {
  std::mutex mutex;
  std::unordered_set<void*> buffers;
};

Allocations& TheAllocations() {
  static Allocations* const allocations = new Allocations;  // outlives all threads of the caller
  return *allocations;
}

void* Allocate(size_t size) {
  void* buffer = std::malloc(size > 0 ? size : 1);
  if (!buffer) throw MemoryException(size);
  Allocations& allocations = TheAllocations();
  try {
    std::lock_guard lock(allocations.mutex);
    allocations.buffers.insert(buffer);
  } catch (...) {
    std::free(buffer);
    throw;
  }
  return buffer;
}

void* AllocateCopy(const void* data, size_t size) {
  void* buffer = Allocate(size);
  if (size > 0) std::memcpy(buffer, data, size);
  return buffer;
}

int32_t ArrayCount(size_t count) {
  if (count > static_cast<size_t>(std::numeric_limits<int32_t>::max())) {
    throw OverflowException("An array of " + std::to_string(count) + " elements is too long to be returned.");
  }
  return static_cast<int32_t>(count);
}

uint64_t Address(void* buffer) { return reinterpret_cast<uintptr_t>(buffer); }

}  // namespace

std::u16string PtrToString(const char* text) { return text ? Utf8ToUtf16(text) : std::u16string(); }

char* StringToPtr(std::u16string_view text) { return Utf8ToPtr(Utf16ToUtf8(text)); }

char* Utf8ToPtr(std::string_view text) {
  char* buffer = static_cast<char*>(Allocate(text.size() + 1));
  std::memcpy(buffer, text.data(), text.size());
  buffer[text.size()] = 0;
  return buffer;
}

std::vector<std::u16string> PtrToStringArray(const char* const* texts, int32_t count) {
  if (count < 0) throw OverflowException("The number of texts, " + std::to_string(count) + ", is negative.");
  if (count > 0 && !texts) throw ArgumentNullException("The array of " + std::to_string(count) + " texts is missing.");
  std::vector<std::u16string> result;
  for (int32_t i = 0; i < count; ++i) result.push_back(PtrToString(texts[i]));
  return result;
}

void* ByteArrayToPtr(std::span<const uint8_t> bytes) {
  return bytes.empty() ? nullptr : AllocateCopy(bytes.data(), bytes.size());
}

void FreeBuffer(void* buffer) {
  Allocations& allocations = TheAllocations();
  std::lock_guard lock(allocations.mutex);
  if (allocations.buffers.erase(buffer) > 0) std::free(buffer);
}

void FreeAllBuffers() {
  Allocations& allocations = TheAllocations();
  std::lock_guard lock(allocations.mutex);
  for (void* buffer : allocations.buffers) std::free(buffer);
  allocations.buffers.clear();
}

IntPtrArray BytesToArray(std::span<const uint8_t> bytes) {
  IntPtrArray array{};
  array.count = ArrayCount(bytes.size());
  array.slots[0] = Address(AllocateCopy(bytes.data(), bytes.size()));
  return array;
}

IntPtrArray HandlesToArray(std::span<const TavixHandle> handles) {
  IntPtrArray array{};
  array.count = ArrayCount(handles.size());
  if (handles.size() <= std::size(array.slots)) {
    for (size_t i = 0; i < handles.size(); ++i) array.slots[i] = handles[i];
  } else {
    array.slots[0] = Address(AllocateCopy(handles.data(), handles.size_bytes()));
  }
  return array;
}

IntPtrArray TextsToArray(std::span<const std::u16string> texts) {
  std::vector<uint64_t> addresses;
  addresses.reserve(texts.size());
  for (const std::u16string& text : texts) addresses.push_back(Address(StringToPtr(text)));
  IntPtrArray array{};
  array.count = ArrayCount(texts.size());
  array.slots[0] = Address(AllocateCopy(addresses.data(), addresses.size() * sizeof(uint64_t)));
  return array;
}

IntPtrArray StreamToArray(Stream* stream) {
  if (!stream) return {};
  int64_t length = stream->Length();
  if (length <= 0) return {};
  std::vector<uint8_t> bytes(ArrayCount(length));
  stream->SetPosition(0);
  // A stream may deliver less at a time, and may end earlier than it said.
  size_t read = 0;
  while (size_t count = stream->Read(bytes.data() + read, bytes.size() - read)) read += count;
  return BytesToArray(std::span(bytes).first(read));
}

void ReportFailure(char** error, const char* message, const char* function) noexcept {
  if (!error) return;
  try {
    *error = Utf8ToPtr(std::string(message) + ":" + function);
  } catch (...) {
    // Not even the text found memory: the zero result alone tells of the failure.
  }
}

}  // namespace tavix
