#include "metafile/common/metafile_player.h"

#include <exception>

namespace tavix {

MetafilePlayer::Picture MetafilePlayer::Play(bool stops_at_unsupported) {
  stops_at_unsupported_ = stops_at_unsupported;
  try {
    return Run();
  } catch (const std::exception& failure) {
    context_.HasUnsupportedRecords = true;
    context_.Failure = failure.what();
    return nullptr;
  }
}

RecordStreamPlayer::Picture RecordStreamPlayer::Run() {
  constexpr uint32_t kHeaderSize = 8;
  constexpr uint32_t kEndOfFile = 14;
  for (uint64_t start = Document().RecordsStart(); start + kHeaderSize <= reader_.Length() && !MustStop();) {
    reader_.SetPosition(start);
    auto type = reader_.Read<uint32_t>();
    auto size = reader_.Read<uint32_t>();
    if (size < kHeaderSize || type == 0 || type == kEndOfFile) break;
    reader_.StartRecord(start, size);
    PlayRecord(type, reader_);
    start += size;
  }
  return GetPicture();
}

}  // namespace tavix
