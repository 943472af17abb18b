#pragma once

#include "imaging/image_pyramid.h"
#include "readers/common/search_patience.h"
#include "readers/qr/finder_triple_locator.h"
#include "readers/qr/triple_reader.h"

namespace tavix {

// Reads the symbol whose finder patterns these are, in pixels of the largest level, when it is so far out of focus that
// hardly anything else can be made out. TripleOutcome::NoSymbol when the patterns are sharper than that. The patience
// is that for modules which are looked at in vain.
TripleReading ReadBlurredTriple(const ImagePyramid& levels, FinderTriple triple, SearchPatience& patience);

}  // namespace tavix
