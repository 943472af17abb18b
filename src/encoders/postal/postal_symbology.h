#pragma once

#include <string>
#include <string_view>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// What a post demands of a length, in millimeters: its limits, and the length to take when the settings name none
// between them.
struct PostalLength {
  float Min;
  float Usual;
  float Max;
};

struct PostalSizes {
  PostalLength Module;  // a bar, and the space between two
  PostalLength FullBar;
  float Cut;  // the part of a full bar that a shorter one lacks at an end
};

// The base of the symbologies on letters. Their bars differ in height, and sorting machines read them in one size only:
// that holds, whatever the settings say.
class PostalSymbology : public SymbologyRenderer {
 protected:
  // `sizes` must outlive the symbology.
  PostalSymbology(GeneratorContext context, const PostalSizes& sizes);

  void ComputeModuleWidth() override;
  void ComputeBarHeight() override;

  // The bars with spaces between them: F full, A ascender, D descender, T tracker.
  static std::string ToPattern(std::string_view bars);

 private:
  const PostalSizes& sizes_;
};

}  // namespace tavix
