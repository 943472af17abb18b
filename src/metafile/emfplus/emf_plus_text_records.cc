#include "metafile/emfplus/emf_plus_text_records.h"

#include <limits>
#include <string>
#include <vector>

#include "base/utf.h"
#include "graphics/text_font.h"
#include "metafile/emfplus/paragraph_layout.h"
#include "metafile/scene/text_element.h"

namespace tavix {
namespace {

// Null when the text can't be seen.
std::shared_ptr<const ScaledFont> FindFont(const EmfPlusFont& font, size_t characters, EmfPlusPass& pass) {
  constexpr int64_t kBytesPerCharacter = 400;  // with the element that draws it
  pass.Context.RequireMemory(kBytesPerCharacter * static_cast<int64_t>(characters));
  std::shared_ptr<const ScaledFont> scaled = font.GetScaledFont(pass.Units, pass.State.Transform.PageScale());
  bool has_size = scaled->Size() > 0 && scaled->Size() < std::numeric_limits<float>::infinity();
  return has_size && characters > 0 ? scaled : nullptr;
}

void DrawString(const EmfPlusRecord& record, const EmfPlusFont& font, EmfPlusPass& pass) {
  EmfRecordReader& reader = record.Reader;
  LayoutRequest request;
  request.Brush = pass.ReadBrush(record);
  if (const auto* format = pass.Objects.Find<EmfPlusStringFormat>(reader.Read<uint32_t>())) request.Format = *format;
  auto length = reader.Read<uint32_t>();
  const RectangleF box = reader.ReadRectF();
  request.Text = reader.ReadUtf16String(length);
  request.Font = FindFont(font, request.Text.size(), pass);
  if (!request.Font) return;
  request.IsUnderlined = font.IsUnderlined();
  if (request.Format.Has(EmfPlusStringFormat::kRightToLeft)) pass.Context.HasUnsupportedRecords = true;

  auto limit = [&](float side) {
    const bool has_limit = side != 0 && !request.Format.Has(EmfPlusStringFormat::kNoWrap);
    return has_limit ? side : std::numeric_limits<float>::max();
  };
  request.Box = box;
  request.MaxSize = {limit(box.Width), limit(box.Height)};
  const bool is_vertical = request.Format.Has(EmfPlusStringFormat::kVertical);
  if (is_vertical) {
    std::swap(request.Box.Width, request.Box.Height);
    std::swap(request.MaxSize.Width, request.MaxSize.Height);
  }
  std::shared_ptr<GroupElement> text = LayOutParagraph(request);
  if (is_vertical) {
    text->Transform.RotateAt(90, box.Location());
    text->Transform.Translate(box.Width, 0, MatrixOrder::Append);
  }
  if (!request.Format.Has(EmfPlusStringFormat::kNoClip) && box.Width > 0 && box.Height > 0) {
    auto clipped = std::make_shared<GroupElement>();
    clipped->Clip = std::make_shared<DrawingPath>(DrawingPath::FromRectangle(box));
    clipped->Children.push_back(text);
    text = clipped;
  }
  pass.Picture.Add(text);
}

enum DriverStringOption : uint32_t { kHasCharacters = 1, kIsVertical = 2, kFollowsAdvances = 4 };

struct PlacedCharacter {
  char32_t Character;
  size_t Place;  // its entry in the list of positions
};

// The record has a position for each UTF-16 unit or glyph index.
std::vector<PlacedCharacter> ReadCharacters(EmfRecordReader& reader, uint32_t count, bool has_characters,
                                            const ScaledFont& font) {
  std::vector<PlacedCharacter> characters;
  if (has_characters) {
    std::u16string text = reader.ReadUtf16String(count);
    for (size_t i = 0; i < text.size();) {
      size_t place = i;
      characters.push_back({NextCodePoint(text, i), place});
    }
  } else {
    // A glyph stands for a character of the font at hand; ours may have it elsewhere.
    for (uint16_t glyph : reader.ReadNumbers<uint16_t>(count)) {
      characters.push_back({font.Face().GetCharacter(glyph), characters.size()});
    }
  }
  return characters;
}

void DrawDriverString(const EmfPlusRecord& record, const EmfPlusFont& font, EmfPlusPass& pass) {
  EmfRecordReader& reader = record.Reader;
  std::shared_ptr<const DrawingBrush> brush = pass.ReadBrush(record);
  auto options = reader.Read<uint32_t>();
  bool has_matrix = reader.Read<int32_t>() > 0;
  auto count = reader.Read<uint32_t>();
  std::shared_ptr<const ScaledFont> scaled = FindFont(font, std::min<uint64_t>(count, reader.BytesLeft() / 2), pass);
  if (!scaled) return;
  std::vector<PlacedCharacter> characters = ReadCharacters(reader, count, (options & kHasCharacters) != 0, *scaled);
  std::vector<PointF> positions = reader.ReadPointFArray(count);
  auto group = std::make_shared<GroupElement>();
  if (has_matrix) group->Transform = reader.ReadXForm();
  if (group->Transform.GetDeterminant() == 0 || positions.empty()) return;

  if (options & kIsVertical) {
    group->Transform.Rotate(90);
    for (PointF& position : positions) position.X -= scaled->GetLineMetrics().Descent;
  }
  group->Transform.GetInverse().TransformPoints(positions);

  const auto* solid = dynamic_cast<const SolidBrush*>(brush.get());
  const DrawingColor color = solid ? solid->Color : DrawingColor::Black;
  const TextFont glyphs(*scaled, 1);
  PointF next = positions.front();
  for (const PlacedCharacter& character : characters) {
    if (!(options & kFollowsAdvances)) {
      if (character.Place >= positions.size()) break;
      next = positions[character.Place];
    }
    std::u16string text;
    AppendCodePoint(text, character.Character);
    group->Children.push_back(std::make_shared<TextElement>(scaled, color, next, std::move(text)));
    if (options & kFollowsAdvances) {
      next.X += static_cast<float>(glyphs.GetGlyph(character.Character).Advance) + scaled->GetExtraAdvance();
    }
  }
  pass.Picture.Add(group);
}

}  // namespace

void PlayEmfPlusTextRecord(const EmfPlusRecord& record, EmfPlusPass& pass) {
  const auto* font = pass.Objects.Find<EmfPlusFont>(record.ObjectId());
  if (!font) return;
  if (record.Type == EmfPlusRecordType::DrawString) {
    DrawString(record, *font, pass);
  } else {
    DrawDriverString(record, *font, pass);
  }
}

}  // namespace tavix
