#include "readers/common/reader_set.h"

#include "readers/common/attempt.h"

namespace tavix {

void ReaderSet::Run(PatternScanLine& line) const {
  for (LinearReader reader : readers_) {
    Attempt([&] { reader(line); });
  }
}

}  // namespace tavix
