#pragma once

namespace tavix {

class ScanContext;

// The last step of a scan. Readers work apart, so one symbol may have been read by several of them, and some read bars
// into noise: this merges, settles and filters the context's results, and puts them into reading order.
void PostProcessResults(ScanContext& context);

}  // namespace tavix
