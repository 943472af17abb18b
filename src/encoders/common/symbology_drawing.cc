#include "encoders/common/symbology_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "base/exception.h"
#include "base/saturate.h"
#include "encoders/common/symbology_renderer.h"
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
  if (width >= 1 && height >= 1 && width <= kMaxSide && height <= kMaxSide && width * height <= canvas::kMaxPixels) {
    return;
  }
  std::string size = std::to_string(std::llround(width)) + " x " + std::to_string(std::llround(height)) + " pixels";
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

void SymbologyRenderer::Draw(canvas::Bitmap& bitmap) {
  DrawingGraphics graphics(bitmap);
  graphics.Clear(context_.BackColor);
  DrawBorder(graphics);
  if (const TextBlock& block = context_.TopTextBlock; block.IsShown()) {
    DrawWrappedText(graphics, layout_.TopCaption, block.Font.get(), block.Color, block.Alignment,
                    layout_.TopCaptionPosition);
  }
  if (const TextBlock& block = context_.BottomTextBlock; block.IsShown()) {
    DrawWrappedText(graphics, layout_.BottomCaption, block.Font.get(), block.Color, block.Alignment,
                    layout_.BottomCaptionPosition);
  }

  graphics.SetTranslation(layout_.SymbolOrigin.X, layout_.SymbolOrigin.Y);
  SolidBrush bar_brush(context_.BarColor);
  ForEachBarRow(pattern_, layout_, [&](std::span<const BarSpan> bars, float y, float height) {
    graphics.FillBars(bar_brush, bars, layout_.BarsTop + y, height);
  });
  float free_height = DrawText(graphics);
  if (!supplement_pattern_.empty()) DrawSupplement(graphics, free_height);
  if (context_.Logo) DrawLogo(graphics);
}

void SymbologyRenderer::DrawBorder(DrawingGraphics& graphics) {
  if (layout_.BorderWidthX <= 0 || layout_.BorderWidthY <= 0) return;

  // At least a pixel wide, and from whole pixels on: opposite lines are equally thick, whatever the fractions.
  float width_x = std::max(layout_.BorderWidthX, 1.0f);
  float width_y = std::max(layout_.BorderWidthY, 1.0f);
  float image_width = std::nearbyint(layout_.ImageWidth);
  float right = image_width - std::round(width_x);
  float bottom = std::nearbyint(layout_.ImageHeight) - std::round(width_y);

  DrawingPen horizontal(context_.BorderColor, width_y);
  horizontal.SetDashStyle(context_.BorderDashStyle);
  graphics.DrawLine(horizontal, {0, width_y / 2}, {image_width, width_y / 2});
  graphics.DrawLine(horizontal, {0, bottom + width_y / 2}, {image_width, bottom + width_y / 2});

  DrawingPen vertical(context_.BorderColor, width_x);
  vertical.SetDashStyle(context_.BorderDashStyle);
  graphics.DrawLine(vertical, {width_x / 2, width_y}, {width_x / 2, bottom});
  graphics.DrawLine(vertical, {right + width_x / 2, width_y}, {right + width_x / 2, bottom});
}

float SymbologyRenderer::DrawText(DrawingGraphics& graphics) {
  DrawWrappedText(graphics, layout_.Text, context_.TextFont.get(), context_.TextColor, context_.TextAlignment,
                  layout_.TextPosition);
  return 0;
}

SizeF SymbologyRenderer::MeasureLine(const std::u16string& text) const {
  return WrapText(text, context_.TextFont.get(), kOpen).Size;
}

void SymbologyRenderer::DrawLine(DrawingGraphics& graphics, const std::u16string& text, float x, float y) const {
  graphics.DrawString(text, *context_.TextFont, SolidBrush(context_.TextColor), {x, y, kOpen, kOpen});
}

void SymbologyRenderer::EraseRectangle(DrawingGraphics& graphics, const RectangleF& rectangle) const {
  DrawingPath path;
  path.AddRectangle(rectangle);
  graphics.SetClip(path);
  graphics.Clear(context_.BackColor);
  graphics.SetClipRegion(DrawingRegion());
}

// The add-on has its digits above its bars.
void SymbologyRenderer::DrawSupplement(DrawingGraphics& graphics, float free_height) const {
  float text_height = MeasureLine(supplement_text_).Height;
  float x = layout_.BarsSize.Width + std::trunc(layout_.SupplementSpace);
  if (context_.TextPosition != TextPosition::Hidden) DrawLine(graphics, supplement_text_, x, 0);

  std::vector<BarSpan> bars;
  float module_width = static_cast<float>(layout_.ModuleWidth);
  for (char module : supplement_pattern_) {
    if (module == '1') bars.push_back({x, module_width});
    x += module_width;
  }
  float height = std::trunc(layout_.BarsBottom - text_height - free_height);
  graphics.FillBars(SolidBrush(context_.BarColor), bars, std::trunc(text_height), std::max(height, 1.0f));
}

void SymbologyRenderer::DrawLogo(DrawingGraphics& graphics) const {
  // A fifth of the symbol's sides is what error correction makes up for.
  float room_width = 0.2f * layout_.SymbolSize.Width;
  float room_height = 0.2f * layout_.BarsSize.Height;
  Size logo = context_.Logo->GetSize();
  float side = std::min(room_width, room_height);
  float width = side;
  float height = side;
  if (logo.Width > logo.Height) {
    height = logo.Height * room_height / logo.Width;
  } else {
    width = logo.Width * room_width / logo.Height;
  }
  // Made smaller here, for the sake of its details; larger while it is drawn, as far as it is seen.
  Size drawn{std::max(1, SaturateRound(width)), std::max(1, SaturateRound(height))};
  DrawingBitmap scaled(ShrinkImage(context_.Logo->GetBitmap(), drawn));
  graphics.DrawImageRect(
      scaled, {(layout_.SymbolSize.Width - width) / 2, layout_.BarsTop + (layout_.BarsSize.Height - height) / 2,
               static_cast<float>(drawn.Width), static_cast<float>(drawn.Height)});
}

}  // namespace tavix
