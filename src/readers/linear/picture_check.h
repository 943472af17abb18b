#pragma once

#include "readers/common/reader_set.h"
#include "readers/common/scan_result.h"

namespace tavix {

class ScanContext;

// Whether the picture bears out what was read from a scan line. Lines are cut out of the picture, so a reader cannot
// see what stands beside its bars, nor above and below them: words, textures and parts of other symbols read as a few
// characters on one line or another. A symbol is read again by `readers` in a band across all of its bars and the space
// around them; or, when it is too blurred for that but long, looks alike in all bands, with light on both sides.
bool ShowsInPicture(ScanContext& context, const ReaderSet& readers, const ScanResult& result);

}  // namespace tavix
