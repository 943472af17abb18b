#pragma once

#include <cstdint>

namespace tavix {

// How a text lies in its rectangle.
struct EmfPlusStringFormat {
  enum Flag : uint32_t {
    kRightToLeft = 0x1,
    kVertical = 0x2,
    kNoWrap = 0x1000,
    kLineLimit = 0x2000,  // only lines that fit as a whole are shown
    kNoClip = 0x4000,
  };

  uint32_t Flags = 0;
  int32_t Alignment = 0;  // 0 near, 1 center, 2 far
  int32_t LineAlignment = 0;
  float LeadingMargin = 1.0f / 6;  // in sizes of the font
  float TrailingMargin = 1.0f / 6;
  float Tracking = 1.03f;  // by which all widths are stretched
  int32_t Trimming = 1;    // 0: texts may run over

  bool Has(Flag flag) const { return (Flags & flag) != 0; }
};

}  // namespace tavix
