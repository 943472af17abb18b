#pragma once

#include <vector>

#include "base/rectangle.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/gdi_object.h"
#include "metafile/common/wmf_record_reader.h"

namespace tavix {

// An area made of rectangles, which may overlap.
class GdiRegion : public GdiObject {
 public:
  // Behind the size of the data, as EMF records hold it.
  static GdiRegion ReadEmf(EmfRecordReader& reader);
  // The record that creates the region.
  static GdiRegion ReadWmf(WmfRecordReader& reader);

  std::vector<RectangleF> Rectangles;
  RectangleF Bounds;  // as the record states them
};

}  // namespace tavix
