#include "metafile/emfplus/emf_plus_object_assembler.h"

#include <algorithm>
#include <span>
#include <utility>

#include "graphics/formats/byte_view.h"

namespace tavix {

void EmfPlusObjectAssembler::PlayRecord(const EmfPlusRecord& record, const EmfPlusUnits& units,
                                        EmfPlusObjectTable& objects, PlaybackContext& context) {
  constexpr uint16_t kGoesOn = 0x8000;
  const bool goes_on = record.Has(kGoesOn);
  std::span<const uint8_t> data = record.Reader.ReadBlock(record.DataSize);
  if (!IsCollecting()) flags_ = record.Flags;

  if (goes_on || IsCollecting()) {
    // The size of the whole object stands before each piece. Some writers leave it out before the last one.
    const ByteView view(data);
    const bool is_rest = !goes_on && pieces_.size() + data.size() == total_size_;
    if (!IsCollecting()) total_size_ = std::max(view.Little32(0), 1u);
    std::span<const uint8_t> piece = is_rest ? data : view.From(4);
    pieces_.insert(pieces_.end(), piece.begin(), piece.end());
    if (goes_on && pieces_.size() < total_size_) return;
    data = pieces_;
  }
  auto type = static_cast<EmfPlusObjectType>(flags_ >> 8 & 0x7F);
  EmfPlusObject object = ReadEmfPlusObject(type, data, units, context);
  if (!std::holds_alternative<std::monostate>(object)) objects.Set(static_cast<uint8_t>(flags_), std::move(object));
  total_size_ = 0;
  pieces_ = {};
}

}  // namespace tavix
