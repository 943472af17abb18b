#pragma once

#include <memory>

#include "metafile/common/emf_record_reader.h"
#include "metafile/common/playback_context.h"
#include "metafile/scene/drawing_element.h"

namespace tavix {

// Rectangles or triangles whose colors run from corner to corner, read from the record that draws them.
// Throws when the record has no such kind of shape, or names a corner that it doesn't have.
std::shared_ptr<const GroupElement> ReadGradientFill(EmfRecordReader& reader, PlaybackContext& context);

}  // namespace tavix
