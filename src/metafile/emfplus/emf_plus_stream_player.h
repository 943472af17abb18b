#pragma once

#include <optional>

#include "metafile/common/metafile_player.h"
#include "metafile/emf/emf_player.h"
#include "metafile/emfplus/emf_plus_player.h"

namespace tavix {

// Plays the EMF+ records of a metafile, which lie in the comments of an EMF. The plain records between the comments
// hold the same picture once more and are left out, but for some sections of a dual file that EMF+ alone can't express.
class EmfPlusStreamPlayer : public RecordStreamPlayer {
 public:
  // Both must outlive the player.
  EmfPlusStreamPlayer(PlaybackContext& context, const MetafileDocument& document);

 private:
  void PlayRecord(uint32_t type, EmfRecordReader& reader) override;
  Picture GetPicture() override { return player_.GetPicture(); }

  void PlayComment(EmfRecordReader& reader);

  EmfPlusPlayer player_;
  std::optional<EmfPlayer> plain_player_;  // of dual files
  bool is_plain_section_ = false;          // from a GetDC record to the next EMF+ comment
};

}  // namespace tavix
