#pragma once

#include "metafile/common/drawing_device_context.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/emf/emf_record_type.h"

namespace tavix {

// Plays a record that draws texts. The reader stands behind its type and size.
void PlayTextRecord(EmfRecordType type, EmfRecordReader& reader, DrawingDeviceContext& device);

}  // namespace tavix
