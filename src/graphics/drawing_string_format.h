#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tavix {

enum class StringAlignment : int32_t { Near = 0, Center = 1, Far = 2 };

// What becomes of a text that is too long for its place.
enum class StringTrimming : int32_t {
  None = 0,
  Character = 1,
  Word = 2,
  EllipsisCharacter = 3,
  EllipsisWord = 4,
  EllipsisPath = 5
};

// How a text lies in its layout rectangle, which never cuts it. A plain value.
struct DrawingStringFormat {
  // Numbered as in metafiles.
  enum Flag : uint32_t {
    kRightToLeft = 0x1,
    kVertical = 0x2,
    kMayOverhang = 0x4,    // ink may leave the layout rectangle
    kShowControls = 0x20,  // control characters are visible
    kNoFontFallback = 0x400,
    kMeasureTrailingSpaces = 0x800,
    kNoWrap = 0x1000,
    kLineLimit = 0x2000,
    kNoClip = 0x4000
  };

  StringAlignment Alignment = StringAlignment::Near;      // horizontal
  StringAlignment LineAlignment = StringAlignment::Near;  // vertical
  // Of the flags only kMeasureTrailingSpaces changes how a text is measured: the spaces before and behind it count to
  // its width. All others, the trimming and the tab stops are kept for the caller.
  uint32_t Flags = 0;
  StringTrimming Trimming = StringTrimming::Character;
  std::vector<float> TabStops;

  bool Has(Flag flag) const { return (Flags & flag) != 0; }

  // The names of the flags, such as "StringFormat: NoWrap, NoClip".
  std::u16string ToString() const;
};

}  // namespace tavix
