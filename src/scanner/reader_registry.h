#pragma once

#include <span>

#include "readers/common/reader_set.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// A type that is read from scan lines, and its reader. One reader may serve several types.
struct LinearReaderRow {
  BarCodeReadType Type;
  LinearReader Read;
};

// All linear readers, a row a type.
std::span<const LinearReaderRow> LinearReaders();

// The types that they read.
BarCodeReadType LinearReaderTypes();

// The readers of the requested types.
ReaderSet CreateReaders(BarCodeReadType types);

}  // namespace tavix
