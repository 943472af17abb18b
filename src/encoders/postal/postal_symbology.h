#pragma once

#include <string>
#include <string_view>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// What a post demands of a length: its limits, and the length to take when the settings name none between them.
struct PostalLength {
  float Min;
  float Usual;
  float Max;
};

struct PostalSizes {
  GraphicsUnit Unit;    // of all lengths here: inches or millimeters
  PostalLength Module;  // a bar, and the space between two where that keeps the pitch
  struct {
    float Min, Max;
  } Pitch;  // from one bar to the next
  PostalLength FullBar;
  float HalfBar;  // an ascender or descender, as a part of the full bar
};

// The base of the symbologies on letters. Their bars differ in height, and sorting machines read them in one size only:
// that holds, whatever the settings say.
class PostalSymbology : public SymbologyRenderer {
 protected:
  // `sizes` must outlive the symbology.
  PostalSymbology(GeneratorContext context, const PostalSizes& sizes);

  int GetModuleWidth(const GeneratorContext& settings) const override;
  void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const override;

  // The pixels of a length in `unit`, or of the usual one when the post does not take it.
  float FitPixels(GraphicsUnit unit, float value, const PostalLength& length, float dpi) const;

  // The bars with spaces between them: F full, A ascender, D descender, T tracker, . short.
  static std::string ToPattern(std::string_view bars);

 private:
  const PostalSizes& sizes_;
};

}  // namespace tavix
