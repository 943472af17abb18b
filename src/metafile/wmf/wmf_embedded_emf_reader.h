#pragma once

#include <cstdint>
#include <vector>

#include "metafile/common/metafile_document.h"

namespace tavix {

// Programs that know EMF write a WMF for older ones and hide the better picture in its first records, cut into pieces.
// Empty when there is none, or not all of it.
std::vector<uint8_t> ReadEmbeddedEmf(const MetafileDocument& wmf);

}  // namespace tavix
