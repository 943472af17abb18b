#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "fonts/scaled_font.h"
#include "metafile/common/emf_record_reader.h"
#include "metafile/common/gdi_object.h"
#include "metafile/common/record_text_decoder.h"
#include "metafile/common/wmf_record_reader.h"

namespace tavix {

// A font as records ask for it.
class GdiFont : public GdiObject {
 public:
  explicit GdiFont(std::u16string family = {}) : family_(std::move(family)) {}

  // Each reads the record that creates the font, from behind its number on.
  static GdiFont ReadEmf(EmfRecordReader& reader);
  static GdiFont ReadWmf(WmfRecordReader& reader);

  // The font of the machine that comes closest. Throws InvalidOperationException when none is installed.
  std::shared_ptr<const ScaledFont> CreateScaledFont() const;

  // By how much letters of that font are stretched to have the width that the record asks for.
  float GetWidthScale(const ScaledFont& font) const;

  // Of the baseline, in tenths of a degree, counterclockwise.
  int32_t Escapement() const { return escapement_; }
  const RecordTextDecoder& TextDecoder() const { return text_decoder_; }

 private:
  std::u16string family_;
  int32_t style_ = FontStyle::Regular;
  int32_t height_ = 0;  // of a line; negative: of the letters; 0: any
  int32_t width_ = 0;   // of an average letter; 0: whatever the font has
  int32_t escapement_ = 0;
  RecordTextDecoder text_decoder_;
};

}  // namespace tavix
