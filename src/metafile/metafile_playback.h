#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "metafile/common/metafile_document.h"
#include "metafile/common/playback_context.h"
#include "metafile/scene/drawing_element.h"

namespace tavix {

// Plays metafiles of every kind into pictures: chooses the player, and another one where the first does not get
// through.
class MetafilePlayback {
 public:
  // Reads the headers. A file that does not say how large its picture is has all its records measured.
  // Throws ArgumentException when the bytes, which must outlive the document, are no metafile; any other Exception when
  // a record makes no sense.
  static MetafileDocument Open(std::span<const uint8_t> file, PlaybackContext& context);

  // The picture, to be drawn from (0, 0) on into so many pixels. Null when it can't be played.
  static std::shared_ptr<const GroupElement> Play(const MetafileDocument& document, const Size& pixels,
                                                  PlaybackContext& context);
};

}  // namespace tavix
