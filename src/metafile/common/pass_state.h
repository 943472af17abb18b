#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "metafile/common/display_list_builder.h"
#include "metafile/common/gdi_object_table.h"
#include "metafile/common/gdi_state.h"
#include "metafile/common/metafile_document.h"
#include "metafile/common/raster_output.h"

namespace tavix {

// Everything of one pass over the records of an EMF or WMF that outlives a single record.
class PassState {
 public:
  // Both must outlive the pass.
  PassState(const MetafileDocument& document, PlaybackContext& context);
  PassState(const PassState&) = delete;
  PassState& operator=(const PassState&) = delete;

  GdiObjectTable Objects;
  GdiState State;

  void SaveState() { saved_states_.push_back(State.Save()); }
  // Takes back the state saved last; does nothing without one.
  void RestoreState();

  // For elements in logical coordinates, and for those in the picture's.
  void Add(const std::shared_ptr<const DrawingElement>& element);
  void AddUntransformed(const std::shared_ptr<const DrawingElement>& element);

  // What was drawn so far. Nothing may be added before the picture is reset, which starts with an empty one.
  std::shared_ptr<const GroupElement> GetPicture();
  void ResetPicture();

  // The picture so far as pixels, which it consists of from now on.
  RasterOutput& GetRasterOutput();

 private:
  DisplayListBuilder& Builder() { return raster_output_ ? raster_output_->Builder() : builder_; }

  Rectangle bounds_;
  std::vector<std::shared_ptr<const GdiState::Snapshot>> saved_states_;
  DisplayListBuilder builder_;
  std::optional<RasterOutput> raster_output_;  // in place of the builder, from the first operation on that needs it
};

}  // namespace tavix
