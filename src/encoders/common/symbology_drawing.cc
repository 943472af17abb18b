#include "encoders/common/symbology_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "base/exception.h"
#include "base/saturate.h"
#include "encoders/common/symbology_shape.h"
#include "graphics/drawing_image.h"

namespace tavix {
namespace {

constexpr double kMaxSide = 1'000'000;
constexpr float kOpen = std::numeric_limits<float>::infinity();

// The turned image's place in its bounding box: where its upper left corner goes, and its sides as vectors.
struct Turn {
  double Cos;
  double Sin;
  double X;
  double Y;
  double Width;
  double Height;

  Turn(Size size, float angle_degrees) {
    double radians = angle_degrees * std::numbers::pi / 180;
    Cos = std::cos(radians);
    Sin = std::sin(radians);
    Width = std::abs(Cos) * size.Width + std::abs(Sin) * size.Height;
    Height = std::abs(Sin) * size.Width + std::abs(Cos) * size.Height;
    X = std::max(0.0, -Cos * size.Width) + std::max(0.0, Sin * size.Height);
    Y = std::max(0.0, -Sin * size.Width) + std::max(0.0, -Cos * size.Height);
  }
};

bool IsDrawable(double width, double height) {
  return width >= 1 && height >= 1 && width <= kMaxSide && height <= kMaxSide && width * height <= canvas::kMaxPixels;
}

std::string DescribeSize(double width, double height) {
  return std::to_string(std::llround(width)) + " x " + std::to_string(std::llround(height)) + " pixels";
}

bool Turns(float angle_degrees) { return std::abs(std::fmod(angle_degrees, 360.0f)) >= 1; }

// The image with at most as many pixels a side as `size` has: each is the mean of those that it stands for.
canvas::Bitmap ShrinkImage(const canvas::Bitmap& source, Size size) {
  canvas::Bitmap result(std::min(size.Width, source.Width()), std::min(size.Height, source.Height()));
  auto first = [](int i, int count, int source_count) { return static_cast<int>(int64_t{i} * source_count / count); };
  for (int y = 0; y < result.Height(); ++y) {
    int top = first(y, result.Height(), source.Height());
    int bottom = first(y + 1, result.Height(), source.Height());
    uint8_t* pixel = result.Row(y);
    for (int x = 0; x < result.Width(); ++x, pixel += 4) {
      int left = first(x, result.Width(), source.Width());
      int right = first(x + 1, result.Width(), source.Width());
      std::array<uint64_t, 4> sums{};
      for (int row = top; row < bottom; ++row) {
        const uint8_t* from = source.Row(row) + size_t{4} * left;
        for (int i = 0; i < 4 * (right - left); ++i) sums[i & 3] += from[i];
      }
      uint64_t count = uint64_t(bottom - top) * (right - left);
      for (int i = 0; i < 4; ++i) pixel[i] = static_cast<uint8_t>((sums[i] + count / 2) / count);
    }
  }
  return result;
}

}  // namespace

void RequireDrawable(double width, double height) {
  if (IsDrawable(width, height)) return;
  const std::string size = DescribeSize(width, height);
  throw BarcodeException(width < 1 || height < 1
                             ? "No image can have " + size + "; raise ImageWidth and ImageHeight or the requested size."
                             : "An image of " + size +
                                   " is too large; lower X, BarHeight, DpiX, DpiY, a font size or the requested size.");
}

canvas::Bitmap CreateImage(float width, float height) {
  double whole_width = std::nearbyint(width);
  double whole_height = std::nearbyint(height);
  RequireDrawable(whole_width, whole_height);
  return canvas::Bitmap(static_cast<int>(whole_width), static_cast<int>(whole_height));
}

Size RotatedSize(Size size, float angle_degrees) {
  if (!Turns(angle_degrees)) return size;
  Turn turn(size, angle_degrees);
  return {Saturate(std::nearbyint(turn.Width)), Saturate(std::nearbyint(turn.Height))};
}

bool LiesOnItsSide(float angle_degrees) {
  const double radians = angle_degrees * std::numbers::pi / 180;
  return std::abs(std::sin(radians)) > std::abs(std::cos(radians));
}

canvas::Bitmap RotateImage(canvas::Bitmap image, float angle_degrees) {
  if (!Turns(angle_degrees)) return image;
  Size size{image.Width(), image.Height()};
  Turn turn(size, angle_degrees);
  auto corner = [&](int x, int y) {
    return Point{SaturateRound(turn.X + turn.Cos * x - turn.Sin * y),
                 SaturateRound(turn.Y + turn.Sin * x + turn.Cos * y)};
  };
  const Point corners[] = {corner(0, 0), corner(size.Width, 0), corner(0, size.Height)};

  canvas::Bitmap turned = CreateImage(static_cast<float>(turn.Width), static_cast<float>(turn.Height));
  DrawingSurface(turned).DrawImage(DrawingBitmap(std::move(image)), corners);
  return turned;
}

void DrawWrappedText(DrawingGraphics& graphics, const WrappedText& text, const ScaledFont* font, DrawingColor color,
                     StringAlignment alignment, PointF position) {
  if (!text.Lines.empty()) graphics.DrawStringWrapped(text, *font, SolidBrush(color), position, alignment);
}

void ForEachBarRow(std::string_view pattern, const LayoutRecord& layout, const DrawBars& draw) {
  struct Kind {
    int Top;
    int Height;
    std::vector<BarSpan> Bars;
  };
  const int height = layout.BarHeight;
  const int offset = layout.BarOffset;
  constexpr std::string_view kKinds = "1.ADT";
  std::array<Kind, kKinds.size()> kinds = {{{0, height, {}},
                                            {height - layout.ShortBarHeight, layout.ShortBarHeight, {}},
                                            {0, height - offset, {}},
                                            {offset, height - offset, {}},
                                            {offset, height - 2 * offset, {}}}};
  float x = 0;
  float y = 0;
  auto end_row = [&] {
    for (Kind& kind : kinds) {
      if (kind.Bars.empty()) continue;
      draw(kind.Bars, y + static_cast<float>(kind.Top), static_cast<float>(kind.Height));
      kind.Bars.clear();
    }
    x = 0;
    y += static_cast<float>(height);
  };

  for (char element : pattern) {
    if (element == '\n') {
      end_row();
      continue;
    }
    float width = static_cast<float>(ElementWidth(element, layout));
    size_t kind = kKinds.find(element == '2' ? '1' : element);
    if (kind != kKinds.npos) {
      std::vector<BarSpan>& bars = kinds[kind].Bars;
      if (!bars.empty() && bars.back().X + bars.back().Width == x) {
        bars.back().Width += width;  // neighbouring bars are one
      } else {
        bars.push_back({x, width});
      }
    }
    x += width;
  }
  end_row();
}

void EraseRectangle(DrawingGraphics& graphics, const RectangleF& rectangle, DrawingColor back_color) {
  DrawingPath path;
  path.AddRectangle(rectangle);
  graphics.SetClip(path);
  graphics.Clear(back_color);
  graphics.SetClipRegion(DrawingRegion());
}

namespace {

// The add-on stands beside the bars and is as high as they are, its digits in the line of the others. Where digits
// stand between the guards, those of the add-on are on top instead.
void DrawSupplement(DrawingGraphics& graphics, const GeneratorContext& settings, const EncodedSymbol& symbol,
                    const LayoutRecord& layout) {
  const float module_width = static_cast<float>(layout.ModuleWidth);
  const float left = layout.BarsSize.Width + std::trunc(layout.SupplementSpace);
  std::vector<BarSpan> bars;
  float x = left;
  for (char module : symbol.SupplementPattern) {
    if (module == '1') bars.push_back({x, module_width});
    x += module_width;
  }
  const float top = layout.BarsTop + static_cast<float>(layout.GuardDrop);
  graphics.FillBars(SolidBrush(settings.BarColor), bars, top, layout.BarsBottom - top);

  if (settings.TextPosition == TextPosition::Hidden) return;
  const WrappedText digits = WrapText(settings, symbol.SupplementText, layout.TextFont.get(), kOpen);
  float y = layout.TextPosition.Y;
  if (layout.GuardDrop > 0) {
    y = layout.BarsTop - MeasureDigitHeight(*layout.TextFont).Top;
  } else if (settings.TextPosition != TextPosition::Below) {
    y += layout.Text.Size.Height - digits.Size.Height;  // of several lines the last
  }
  DrawWrappedText(graphics, digits, layout.TextFont.get(), settings.TextColor, StringAlignment::Near,
                  {left + (x - left - digits.Size.Width) / 2, y});
}

// Stands on whole modules in the middle, so that it hides none in part.
void DrawLogo(DrawingGraphics& graphics, const GeneratorContext& settings, const EncodedSymbol& symbol,
              const LayoutRecord& layout) {
  const Size logo = settings.Logo->GetSize();
  const int64_t longer = std::max(logo.Width, logo.Height);
  auto scale = [&](int length, int module) {
    return std::max(1, static_cast<int>(int64_t{symbol.LogoModules} * module * length / longer));
  };
  const Size drawn{scale(logo.Width, layout.ModuleWidth), scale(logo.Height, layout.BarHeight)};
  // Made smaller here, for the sake of its details; larger while it is drawn.
  const DrawingBitmap scaled(ShrinkImage(settings.Logo->GetBitmap(), drawn));
  graphics.DrawImageRect(scaled, {std::floor((layout.BarsSize.Width - drawn.Width) / 2),
                                  layout.BarsTop + std::floor((layout.BarsSize.Height - drawn.Height) / 2),
                                  static_cast<float>(drawn.Width), static_cast<float>(drawn.Height)});
}

// Throws when the image is too large because of a caption.
void RequireShortCaptions(const LayoutRecord& layout) {
  const double width = std::nearbyint(layout.ImageWidth);
  const double height = std::nearbyint(layout.ImageHeight);
  if (IsDrawable(width, height)) return;
  auto require_short = [&](const char* setting, const WrappedText& caption) {
    if (caption.Size.Height < layout.ImageHeight / 2) return;
    throw BarcodeException(std::string(setting) + " is too long, or its font size too large: it needs an image of " +
                           DescribeSize(width, height) + ".");
  };
  require_short("TopText", layout.TopCaption);
  require_short("BottomText", layout.BottomCaption);
}

}  // namespace

canvas::Bitmap DrawBarcode(const GeneratorContext& settings, const EncodedSymbol& symbol, const LayoutRecord& layout,
                           const SymbologyShape& shape) {
  RequireShortCaptions(layout);
  canvas::Bitmap bitmap = CreateImage(layout.ImageWidth, layout.ImageHeight);
  DrawingGraphics graphics(bitmap);
  graphics.Clear(settings.BackColor);
  shape.DrawBorder(graphics, settings, layout);
  if (const TextBlock& block = settings.TopTextBlock; block.IsShown()) {
    DrawWrappedText(graphics, layout.TopCaption, block.Font.get(), block.Color, block.Alignment,
                    layout.TopCaptionPosition);
  }
  if (const TextBlock& block = settings.BottomTextBlock; block.IsShown()) {
    DrawWrappedText(graphics, layout.BottomCaption, block.Font.get(), block.Color, block.Alignment,
                    layout.BottomCaptionPosition);
  }

  graphics.SetTranslation(layout.SymbolOrigin.X, layout.SymbolOrigin.Y);
  const SolidBrush bar_brush(settings.BarColor);
  ForEachBarRow(symbol.Pattern, layout, [&](std::span<const BarSpan> bars, float y, float height) {
    graphics.FillBars(bar_brush, bars, layout.BarsTop + y, height);
  });
  if (settings.TextPosition != TextPosition::Hidden) shape.DrawText(graphics, settings, layout);
  if (!symbol.SupplementPattern.empty()) DrawSupplement(graphics, settings, symbol, layout);
  if (symbol.LogoModules > 0) DrawLogo(graphics, settings, symbol, layout);
  return bitmap;
}

}  // namespace tavix
