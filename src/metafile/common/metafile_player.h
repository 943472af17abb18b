#pragma once

#include <memory>

#include "metafile/common/emf_record_reader.h"
#include "metafile/common/metafile_document.h"
#include "metafile/common/playback_context.h"

namespace tavix {

// Plays a metafile once: turns its records into a picture.
class MetafilePlayer {
 public:
  using Picture = std::shared_ptr<const GroupElement>;

  virtual ~MetafilePlayer() = default;

  // Null after a failure; the context then says that there were unsupported records. With `stops_at_unsupported` the
  // playback ends at the first of these, because the picture is going to be played in another way.
  Picture Play(bool stops_at_unsupported);

 protected:
  // Both must outlive the player.
  MetafilePlayer(PlaybackContext& context, const MetafileDocument& document) : context_(context), document_(document) {}

  // May throw anything.
  virtual Picture Run() = 0;

  PlaybackContext& Context() const { return context_; }
  const MetafileDocument& Document() const { return document_; }
  bool MustStop() const { return stops_at_unsupported_ && context_.HasUnsupportedRecords; }

 private:
  PlaybackContext& context_;
  const MetafileDocument& document_;
  bool stops_at_unsupported_ = false;
};

// Walks the records of an EMF file, those that carry EMF+ too.
class RecordStreamPlayer : public MetafilePlayer {
 protected:
  RecordStreamPlayer(PlaybackContext& context, const MetafileDocument& document)
      : MetafilePlayer(context, document), reader_(document.File()) {}

  // The reader stands behind the type and size of the record. Where the handler leaves it makes no difference.
  virtual void PlayRecord(uint32_t type, EmfRecordReader& reader) = 0;
  virtual Picture GetPicture() = 0;

 private:
  Picture Run() final;

  EmfRecordReader reader_;
};

}  // namespace tavix
