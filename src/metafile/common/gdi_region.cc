#include "metafile/common/gdi_region.h"

namespace tavix {

GdiRegion GdiRegion::ReadEmf(EmfRecordReader& reader) {
  reader.Skip(8);
  auto count = reader.Read<int32_t>();
  reader.Skip(4);
  GdiRegion region;
  region.Bounds = reader.ReadRectL();
  region.Rectangles = reader.ReadArray(count, 4 * sizeof(int32_t), [&] { return reader.ReadRectL(); });
  return region;
}

GdiRegion GdiRegion::ReadWmf(WmfRecordReader& reader) {
  reader.Skip(10);
  auto scans = reader.Read<int16_t>();
  reader.Skip(2);
  GdiRegion region;
  region.Bounds = reader.ReadRectLtrb();
  // Each scan is a band of rows with the columns where the region begins and ends.
  for (int16_t scan = 0; scan < scans && reader.BytesLeft() > 0; ++scan) {
    auto count = reader.Read<uint16_t>();
    auto top = static_cast<float>(reader.Read<uint16_t>());
    auto bottom = static_cast<float>(reader.Read<uint16_t>());
    std::vector<float> edges = reader.ReadNumbers<uint16_t, float>(count / 2 * 2);
    for (size_t i = 0; i + 1 < edges.size(); i += 2) {
      region.Rectangles.push_back(RectangleF::FromEdges(edges[i], top, edges[i + 1], bottom));
    }
    reader.Skip(2);
  }
  return region;
}

}  // namespace tavix
