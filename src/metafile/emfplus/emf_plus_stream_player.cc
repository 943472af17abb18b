#include "metafile/emfplus/emf_plus_stream_player.h"

#include <algorithm>

namespace tavix {

EmfPlusStreamPlayer::EmfPlusStreamPlayer(PlaybackContext& context, const MetafileDocument& document)
    : RecordStreamPlayer(context, document), player_(document, context) {
  if (document.Kind() == MetafileKind::EmfPlusDual) plain_player_.emplace(document, context);
}

void EmfPlusStreamPlayer::PlayRecord(uint32_t type, EmfRecordReader& reader) {
  constexpr uint32_t kComment = 70;
  if (type != kComment) {
    if (is_plain_section_ && plain_player_) plain_player_->PlayRecord(type, reader);
    return;
  }
  if (is_plain_section_ && plain_player_) {
    player_.AddPicture(plain_player_->GetPicture());
    plain_player_->ResetPicture();
  }
  PlayComment(reader);
}

void EmfPlusStreamPlayer::PlayComment(EmfRecordReader& reader) {
  constexpr uint32_t kEmfPlus = 0x2B464D45, kIdentifierSize = 4, kHeaderSize = 12;
  auto size = reader.Read<uint32_t>();
  if (size < kIdentifierSize || reader.Read<uint32_t>() != kEmfPlus) return;
  is_plain_section_ = false;
  const uint64_t end = std::min(reader.Position() + size - kIdentifierSize, reader.RecordEnd());
  for (uint64_t start = reader.Position(); start + kHeaderSize <= end && !MustStop();) {
    reader.SetPosition(start);
    auto type = static_cast<EmfPlusRecordType>(reader.Read<uint16_t>());
    auto flags = reader.Read<uint16_t>();
    auto record_size = reader.Read<uint32_t>();
    auto data_size = reader.Read<uint32_t>();
    if (record_size < kHeaderSize || type == EmfPlusRecordType::EndOfFile) break;
    reader.StartRecord(start, std::min<uint64_t>(record_size, end - start));
    if (type == EmfPlusRecordType::GetDC) is_plain_section_ = true;
    player_.PlayRecord({type, flags, data_size, reader});
    start += record_size;
  }
}

}  // namespace tavix
