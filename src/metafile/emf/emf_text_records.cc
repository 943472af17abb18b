#include "metafile/emf/emf_text_records.h"

#include <algorithm>
#include <utility>

#include "base/utf.h"

namespace tavix {
namespace {

std::u16string ReadText(EmfRecordReader& reader, uint32_t count, uint32_t options, const GdiState& state) {
  if (!(options & TextOption::GlyphIndexes)) {
    return options & TextOption::ByteCharacters ? reader.ReadByteString(count) : reader.ReadUtf16String(count);
  }
  // A glyph stands for a character of the font at hand; ours may have it elsewhere.
  std::u16string text;
  uint64_t fitting = std::min<uint64_t>(count, reader.BytesLeft() / sizeof(uint16_t));
  for (uint16_t glyph : reader.ReadNumbers<uint16_t>(static_cast<int64_t>(fitting))) {
    AppendCodePoint(text, state.GetScaledFont()->Face().GetCharacter(glyph));
  }
  return text;
}

// The file has an entry for each UTF-16 unit or glyph index, the result one for each character. Absent when they don't
// all lie inside the record.
std::optional<std::vector<PointF>> ReadAdvances(EmfRecordReader& reader, uint32_t offset, uint32_t options,
                                                const std::u16string& text) {
  if (offset == 0) return {};
  reader.SetPosition(reader.RecordStart() + offset);
  bool has_vertical = (options & TextOption::VerticalAdvances) != 0;
  uint64_t entry_size = has_vertical ? 8 : 4;
  std::vector<PointF> advances;
  for (size_t i = 0; i < text.size();) {
    size_t start = i;
    NextCodePoint(text, i);
    size_t entries = options & TextOption::GlyphIndexes ? 1 : i - start;
    if (reader.BytesLeft() < entries * entry_size) return {};
    PointF advance;
    for (size_t entry = 0; entry < entries; ++entry) {
      advance.X += static_cast<float>(reader.Read<int32_t>());
      if (has_vertical) advance.Y -= static_cast<float>(reader.Read<int32_t>());
    }
    advances.push_back(advance);
  }
  return advances;
}

void Reverse(TextRun& run) {
  std::u16string reversed;
  for (size_t end = run.Text.size(); end > 0;) {
    size_t start = end - 1;
    bool is_pair = start > 0 && (run.Text[start] & 0xFC00) == 0xDC00 && (run.Text[start - 1] & 0xFC00) == 0xD800;
    if (is_pair) --start;
    reversed.append(run.Text, start, end - start);
    end = start;
  }
  run.Text = std::move(reversed);
  if (run.Advances) std::ranges::reverse(*run.Advances);
}

void DrawText(TextRun run, uint32_t options, const RectangleF& rectangle, DrawingDeviceContext& device) {
  run.IsInVisualOrder = (options & TextOption::AnyVisualOrder) != 0;
  if ((options & TextOption::RightToLeft) && !run.IsOnePiece()) Reverse(run);
  // Be the background transparent or not: programs fill plain areas by texts without letters.
  if (options & TextOption::Opaque) device.FillRectangle(rectangle, device.State().BackgroundColor);
  if (run.Text.empty()) return;
  if (options & TextOption::Clipped) run.Clip = DrawingPath::FromRectangle(rectangle);
  device.TextOut(std::move(run));
}

// Graphics mode and scales, which hold for all texts of a record.
TextRun ReadRun(EmfRecordReader& reader) {
  constexpr uint32_t kCompatibleMode = 1;
  TextRun run;
  run.IsCompatible = reader.Read<uint32_t>() == kCompatibleMode;
  run.XScale = reader.Read<float>();
  run.YScale = reader.Read<float>();
  return run;
}

void PlayText(TextRun run, uint32_t more_options, EmfRecordReader& reader, DrawingDeviceContext& device) {
  run.Reference = reader.ReadPointL();
  auto count = reader.Read<uint32_t>();
  auto text_offset = reader.Read<uint32_t>();
  uint32_t options = reader.Read<uint32_t>();
  RectangleF rectangle = reader.ReadRectL();
  auto advances_offset = reader.Read<uint32_t>();
  reader.SetPosition(reader.RecordStart() + text_offset);
  run.Text = ReadText(reader, count, options | more_options, device.State());
  run.Advances = ReadAdvances(reader, advances_offset, options, run.Text);
  DrawText(std::move(run), options, rectangle, device);
}

void PlaySmallText(EmfRecordReader& reader, DrawingDeviceContext& device) {
  PointF reference = reader.ReadPointL();
  auto count = reader.Read<uint32_t>();
  auto options = reader.Read<uint32_t>();
  TextRun run = ReadRun(reader);
  run.Reference = reference;
  RectangleF rectangle;
  if (!(options & TextOption::NoRectangle)) rectangle = reader.ReadRectL();
  run.Text = ReadText(reader, count, options, device.State());
  DrawText(std::move(run), options, rectangle, device);
}

}  // namespace

void PlayTextRecord(EmfRecordType type, EmfRecordReader& reader, DrawingDeviceContext& device) {
  constexpr uint64_t kBoundsSize = 16, kTextsStart = 40, kTextSize = 40;
  if (type == EmfRecordType::SmallTextOut) {
    PlaySmallText(reader, device);
    return;
  }
  bool has_bytes = type == EmfRecordType::TextOutA || type == EmfRecordType::PolyTextOutA;
  uint32_t more_options = has_bytes ? uint32_t{TextOption::ByteCharacters} : 0;
  reader.Skip(kBoundsSize);
  TextRun run = ReadRun(reader);
  if (type == EmfRecordType::TextOutA || type == EmfRecordType::TextOutW) {
    PlayText(std::move(run), more_options, reader, device);
    return;
  }
  auto count = reader.Read<uint32_t>();
  for (uint32_t i = 0; i < count; ++i) {
    reader.SetPosition(reader.RecordStart() + kTextsStart + kTextSize * i);
    if (reader.BytesLeft() == 0) break;
    PlayText(run, more_options, reader, device);
  }
}

}  // namespace tavix
