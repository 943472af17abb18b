#include "metafile/common/gdi_font.h"

#include <cmath>

#include "fonts/font_collection.h"

namespace tavix {
namespace {

constexpr int32_t kBoldWeight = 700;
constexpr float kDefaultFontSize = 12;
constexpr uint64_t kFamilyUnits = 32;

std::u16string TrimAtNul(const std::u16string& text) { return text.substr(0, text.find(u'\0')); }

// Italic, underline and strikeout, a byte each.
int32_t ReadStyle(RecordReader& reader, int32_t weight) {
  int32_t style = weight >= kBoldWeight ? FontStyle::Bold : FontStyle::Regular;
  for (int32_t flag : {FontStyle::Italic, FontStyle::Underline, FontStyle::Strikeout}) {
    if (reader.Read<uint8_t>() != 0) style |= flag;
  }
  return style;
}

}  // namespace

GdiFont GdiFont::ReadEmf(EmfRecordReader& reader) {
  GdiFont font;
  font.height_ = reader.Read<int32_t>();
  font.width_ = reader.Read<int32_t>();
  font.escapement_ = reader.Read<int32_t>();
  reader.Skip(4);
  font.style_ = ReadStyle(reader, reader.Read<int32_t>());
  font.text_decoder_ = RecordTextDecoder(reader.Read<uint8_t>());
  reader.Skip(4);
  font.family_ = TrimAtNul(reader.ReadUtf16String(kFamilyUnits));
  return font;
}

GdiFont GdiFont::ReadWmf(WmfRecordReader& reader) {
  GdiFont font;
  font.height_ = reader.Read<int16_t>();
  font.width_ = reader.Read<int16_t>();
  font.escapement_ = reader.Read<int16_t>();
  reader.Skip(2);
  font.style_ = ReadStyle(reader, reader.Read<int16_t>());
  auto character_set = reader.Read<uint8_t>();
  reader.Skip(4);
  // The name itself is in the encoding of the machine that wrote the file, which nothing tells.
  font.family_ = TrimAtNul(font.text_decoder_.DecodePlain(reader.ReadBlock(kFamilyUnits)));
  font.text_decoder_ = RecordTextDecoder(character_set);
  return font;
}

std::shared_ptr<const ScaledFont> GdiFont::CreateScaledFont() const {
  std::shared_ptr<const FontFace> face = FontCollection::GetInstance().GetFontOrFallback(family_, style_);
  float size = kDefaultFontSize;
  if (height_ < 0) {
    size = -static_cast<float>(height_);
  } else if (height_ > 0) {
    const FontLineMetrics& metrics = face->Metrics;
    size = static_cast<float>(height_) * static_cast<float>(face->UnitsPerEm) /
           (static_cast<float>(metrics.Ascent) + static_cast<float>(metrics.Descent));
  }
  return std::make_shared<ScaledFont>(size, style_, face, /*adjust_east_asian=*/false);
}

float GdiFont::GetWidthScale(const ScaledFont& font) const {
  if (width_ == 0) return 1;
  const FontFace& face = font.Face();
  float natural_width = font.Size() * static_cast<float>(face.AverageWidth) / static_cast<float>(face.UnitsPerEm);
  return std::abs(static_cast<float>(width_)) / natural_width;
}

}  // namespace tavix
