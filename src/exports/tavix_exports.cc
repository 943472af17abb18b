#include "base/memory_stream.h"
#include "base/stream.h"
#include "exports/marshalling.h"
#include "metafile/metafile_importer.h"
#include "tavix/tavix.h"

using namespace tavix;

namespace {

// Nothing else in the library names the players of metafiles: without this call the linker leaves them out.
[[maybe_unused]] const bool kHasMetafiles = (RegisterMetafiles(), true);

}  // namespace

void Tavix_FreeHandle(TavixHandle handle) { HandleTable::Instance().Remove(handle); }

void Tavix_FreeHGlobal(void* buffer) { FreeBuffer(buffer); }

void Tavix_FreeAllAllocated(void) {
  HandleTable::Instance().Clear();
  FreeAllBuffers();
}

TavixHandle Tavix_CreateStream(const void* data, int32_t length) {
  return Export(nullptr, [&]() -> TavixHandle {
    if (length < 0 || (!data && length > 0)) return 0;
    return ObjectToPtr<Stream>(
        std::make_shared<MemoryStream>(std::span(static_cast<const uint8_t*>(data), static_cast<size_t>(length))));
  });
}

void Tavix_LogDebug(int32_t) {}
