#pragma once

#include "metafile/emfplus/emf_plus_pass.h"

namespace tavix {

// Texts in a rectangle, and texts with a place for each character.
void PlayEmfPlusTextRecord(const EmfPlusRecord& record, EmfPlusPass& pass);

}  // namespace tavix
