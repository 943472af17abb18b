#pragma once

#include "metafile/emfplus/emf_plus_pass.h"

namespace tavix {

// Shapes and images: the records from Clear to DrawImagePoints.
void PlayEmfPlusDrawingRecord(const EmfPlusRecord& record, EmfPlusPass& pass);

}  // namespace tavix
