#pragma once

#include "graphics/drawing_path.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/playback_context.h"
#include "metafile/common/polygon_region.h"

namespace tavix {

// Readers of the outlines and areas in EMF+ objects. The reader is one over the data of the object alone.

// Empty when there are fewer than two points or when they are stored in a way that we don't know; the rest of the path
// is then left unread.
DrawingPath ReadEmfPlusPath(EmfRecordReader& reader, PlaybackContext& context);
// One that lies behind its length in bytes, with other data behind it.
DrawingPath ReadEmfPlusPathWithLength(EmfRecordReader& reader, PlaybackContext& context);

PolygonRegion ReadEmfPlusRegion(EmfRecordReader& reader, PlaybackContext& context);

}  // namespace tavix
