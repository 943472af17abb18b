#include "metafile/emfplus/emf_plus_pass.h"

namespace tavix {

std::shared_ptr<const DrawingBrush> EmfPlusPass::ReadBrush(const EmfPlusRecord& record) {
  constexpr uint16_t kIsColor = 0x8000;
  if (!record.Has(kIsColor)) {
    const auto* brush = Objects.Find<std::shared_ptr<const DrawingBrush>>(record.Reader.Read<uint32_t>());
    return brush ? *brush : nullptr;
  }
  DrawingColor color = record.Reader.ReadArgb();
  if (!color_brush_ || color_brush_->Color != color) color_brush_ = std::make_shared<SolidBrush>(color);
  return color_brush_;
}

}  // namespace tavix
