#pragma once

#include <memory>
#include <string>

#include "encoders/common/setting_types.h"
#include "graphics/drawing_color.h"

namespace tavix {

class ScaledFont;

// A text above or below the symbol. In a picture of a requested size its margin lies on both sides.
struct TextBlock {
  std::u16string Text;
  std::shared_ptr<const ScaledFont> Font;
  DrawingColor Color = DrawingColor::Black;
  float Margin = 0;                                   // above an upper caption, in the unit of the settings
  StringAlignment Alignment = StringAlignment::Near;  // any other value than Near and Center is Far
  bool Visible = false;

  bool IsShown() const { return Visible && !Text.empty(); }
};

}  // namespace tavix
