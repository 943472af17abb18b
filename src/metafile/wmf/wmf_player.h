#pragma once

#include "metafile/common/metafile_device_context.h"
#include "metafile/common/metafile_player.h"
#include "metafile/common/wmf_record_reader.h"
#include "metafile/wmf/wmf_record_type.h"

namespace tavix {

// Plays the records of a WMF, with or without a placeable header.
class WmfPlayer : public MetafilePlayer {
 public:
  WmfPlayer(PlaybackContext& context, const MetafileDocument& document) : MetafilePlayer(context, document) {}

  // What the picture covers: its first window, or else all that it draws. Its sides are infinitely small when it draws
  // nothing. Throws when a record up to there makes no sense.
  RectangleF GetBounds();

 private:
  Picture Run() override;
  void PlayRecords(MetafileDeviceContext& device, bool stops_at_window);

  void PlayStateRecord(WmfRecordType type, WmfRecordReader& reader, PassState& pass);
  void PlayObjectRecord(WmfRecordType type, WmfRecordReader& reader, PassState& pass);
  void PlayRegionRecord(WmfRecordType type, WmfRecordReader& reader, MetafileDeviceContext& device);
  // Returns false for a record that draws nothing by itself.
  bool PlayDrawingRecord(WmfRecordType type, WmfRecordReader& reader, MetafileDeviceContext& device);

  SizeF first_window_extent_;
};

}  // namespace tavix
