#pragma once

#include "metafile/common/drawing_device_context.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/metafile_document.h"
#include "metafile/common/pass_state.h"
#include "metafile/common/playback_context.h"
#include "metafile/emf/emf_record_type.h"

namespace tavix {

// Plays plain EMF records, one at a time, in the order in which the caller hands them over.
class EmfPlayer {
 public:
  // Both must outlive the player.
  EmfPlayer(const MetafileDocument& document, PlaybackContext& context) : pass_(document, context), device_(pass_) {}

  // The reader stands behind the type and size of the record. Records that can't be drawn are noted in the context and
  // leave a gap. Throws when a record makes no sense.
  void PlayRecord(uint32_t type, EmfRecordReader& reader);

  // What was drawn so far, in pixels of the reference device.
  std::shared_ptr<const GroupElement> GetPicture() { return pass_.GetPicture(); }
  // Starts with an empty picture, before anything is added to one that was asked for; all that records have set stays.
  void ResetPicture() { pass_.ResetPicture(); }

 private:
  void PlayStateRecord(EmfRecordType type, EmfRecordReader& reader);
  void PlayObjectRecord(EmfRecordType type, EmfRecordReader& reader);
  void PlayPathOrClipRecord(EmfRecordType type, EmfRecordReader& reader);

  PassState pass_;
  DrawingDeviceContext device_;
};

}  // namespace tavix
