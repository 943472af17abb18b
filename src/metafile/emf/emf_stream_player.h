#pragma once

#include "metafile/common/metafile_player.h"
#include "metafile/emf/emf_player.h"

namespace tavix {

// Plays a whole EMF by its plain records.
class EmfStreamPlayer : public RecordStreamPlayer {
 public:
  EmfStreamPlayer(PlaybackContext& context, const MetafileDocument& document)
      : RecordStreamPlayer(context, document), player_(document, context) {}

 private:
  void PlayRecord(uint32_t type, EmfRecordReader& reader) override { player_.PlayRecord(type, reader); }
  Picture GetPicture() override { return player_.GetPicture(); }

  EmfPlayer player_;
};

}  // namespace tavix
