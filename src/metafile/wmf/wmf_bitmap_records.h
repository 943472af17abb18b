#pragma once

#include "metafile/common/metafile_device_context.h"
#include "metafile/common/wmf_record_reader.h"
#include "metafile/wmf/wmf_record_type.h"

namespace tavix {

// Plays a record that draws a bitmap, or combines a rectangle with what lies below it. The reader stands behind its
// size and type.
void PlayBitmapRecord(WmfRecordType type, WmfRecordReader& reader, MetafileDeviceContext& device);

}  // namespace tavix
