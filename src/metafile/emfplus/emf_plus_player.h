#pragma once

#include "metafile/emfplus/emf_plus_object_assembler.h"
#include "metafile/emfplus/emf_plus_pass.h"

namespace tavix {

// Plays EMF+ records, one at a time, in the order in which the caller hands them over.
class EmfPlusPlayer {
 public:
  // Both must outlive the player.
  EmfPlusPlayer(const MetafileDocument& document, PlaybackContext& context) : pass_(document, context) {}

  // The reader stands behind the record's header. What can't be drawn is noted in the context and leaves a gap. Throws
  // when a record makes no sense.
  void PlayRecord(const EmfPlusRecord& record);

  // A picture that was drawn by other means, in pixels of the reference device and with its own clips.
  void AddPicture(std::shared_ptr<const GroupElement> picture) { pass_.Picture.AddUnclipped(std::move(picture)); }

  // What was drawn so far, in pixels of the reference device.
  std::shared_ptr<const GroupElement> GetPicture() const { return pass_.Picture.GetPicture(); }

 private:
  void PlayHeader(EmfRecordReader& reader);
  void PlayTransformRecord(const EmfPlusRecord& record);
  void PlayClipRecord(const EmfPlusRecord& record);

  EmfPlusPass pass_;
  EmfPlusObjectAssembler assembler_;
};

}  // namespace tavix
