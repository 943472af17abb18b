#pragma once

namespace tavix {

// Lets images be loaded from metafiles. To be called before any image is.
void RegisterMetafiles();

}  // namespace tavix
