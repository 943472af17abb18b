#include "metafile/wmf/wmf_text_records.h"

#include <optional>
#include <utility>
#include <vector>

#include "base/utf.h"

namespace tavix {
namespace {

std::u16string ReadText(WmfRecordReader& reader, uint16_t count, uint16_t options, const GdiState& state) {
  if (!(options & TextOption::GlyphIndexes)) {
    std::u16string text = state.GetFont().TextDecoder().DecodeText(reader.ReadBlock(count));
    reader.Skip(count % 2);  // texts fill whole words
    return text;
  }
  std::u16string text;
  for (uint16_t glyph : reader.ReadNumbers<uint16_t>(count)) {
    AppendCodePoint(text, state.GetScaledFont()->Face().GetCharacter(glyph));
  }
  return text;
}

// The file has an entry for each byte of the text or each glyph index, the result one for each character. Absent when
// the record has no room for them.
std::optional<std::vector<PointF>> ReadAdvances(WmfRecordReader& reader, uint16_t count, uint16_t options,
                                                const TextRun& run, const GdiState& state) {
  bool has_vertical = (options & TextOption::VerticalAdvances) != 0;
  uint64_t entry_size = has_vertical ? 4 : 2;
  if (reader.BytesLeft() < count * entry_size) return {};
  float direction = (options & TextOption::RightToLeft) && !run.IsOnePiece() ? -1 : 1;
  std::vector<int> entries = state.GetFont().TextDecoder().GetByteCounts(run.Text);
  std::vector<PointF> advances;
  for (int entry_count : entries) {
    PointF advance;
    for (int entry = 0; entry < (options & TextOption::GlyphIndexes ? 1 : entry_count); ++entry) {
      advance.X += direction * reader.Read<int16_t>();
      if (has_vertical) advance.Y -= reader.Read<int16_t>();
    }
    advances.push_back(advance);
  }
  return advances;
}

}  // namespace

void PlayTextRecord(WmfRecordType type, WmfRecordReader& reader, MetafileDeviceContext& device) {
  GdiState& state = device.State();
  TextRun run;
  if (type == WmfRecordType::TextOut) {
    auto count = reader.Read<uint16_t>();
    run.Text = ReadText(reader, count, 0, state);
    run.Reference = reader.ReadPoint();
    device.TextOut(std::move(run));
    return;
  }
  run.Reference = reader.ReadPoint();
  auto count = reader.Read<uint16_t>();
  auto options = reader.Read<uint16_t>();
  RectangleF rectangle;
  if (options & (TextOption::Opaque | TextOption::Clipped)) rectangle = reader.ReadRectLtrb();
  run.Text = ReadText(reader, count, options, state);
  run.IsInVisualOrder = (options & TextOption::AnyVisualOrder) != 0;
  run.Advances = ReadAdvances(reader, count, options, run, state);
  // Be the background transparent or not: programs fill plain areas by texts without letters.
  if (options & TextOption::Opaque) device.FillRectangle(rectangle, device.State().BackgroundColor);
  if (options & TextOption::Clipped) run.Clip = DrawingPath::FromRectangle(rectangle);
  device.TextOut(std::move(run));
}

}  // namespace tavix
