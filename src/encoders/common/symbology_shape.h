#pragma once

#include "encoders/common/generator_context.h"
#include "encoders/common/symbology_layout.h"

namespace tavix {

// Where a symbology differs from others in size and drawing. Most keep to what stands here: bars of one height, lines
// around the image and one text above or below.
//
// The settings are arguments, because a requested size is laid out with other ones than the caller's.
class SymbologyShape {
 public:
  virtual ~SymbologyShape() = default;

  // The width of a module: the setting X in whole pixels, 1 to 999.
  virtual int GetModuleWidth(const GeneratorContext& settings) const;

  // Sets the height of the bars, the setting BarHeight in whole pixels, or of the modules of a matrix, squares; for
  // four-state and short bars also BarOffset and ShortBarHeight. ModuleWidth, WideWidth and TextFont are known by then;
  // the font may be made smaller.
  virtual void MeasureBars(const GeneratorContext& settings, LayoutRecord& layout) const;

  // How far the data text reaches beyond the bars to the left and to the right.
  struct SideRoom {
    float Left = 0;
    float Right = 0;
  };
  virtual SideRoom MeasureTextBesideBars(const GeneratorContext&, const LayoutRecord&) const { return {}; }

  // Whether there are lines around the image, which need room.
  virtual bool HasBorder(const GeneratorContext& settings) const { return settings.HasBorder; }

  // Draws the border, in image pixels, before anything but the background is drawn.
  virtual void DrawBorder(DrawingGraphics& graphics, const GeneratorContext& settings,
                          const LayoutRecord& layout) const;

  // Draws the data text over the bars; (0, 0) is the corner of the symbol box.
  virtual void DrawText(DrawingGraphics& graphics, const GeneratorContext& settings, const LayoutRecord& layout) const;
};

}  // namespace tavix
