#include "readers/matrix/blurred_modules.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <optional>
#include <random>
#include <vector>

#include "readers/common/photograph_test_helpers.h"

namespace tavix {
namespace {

constexpr int kSide = 21;

// Any modules, with a finder pattern at the top left.
DrawnSymbol DrawSymbol() {
  DrawnSymbol symbol{kSide, kSide, std::vector<uint8_t>(kSide * kSide)};
  std::mt19937 random(1);
  for (uint8_t& module : symbol.Modules) module = random() % 2;
  symbol.Fill(0, 0, 8, 0);
  symbol.DrawFinder(0, 0);
  return symbol;
}

KnownModules MarkFinder(const DrawnSymbol& symbol) {
  KnownModules known(kSide, kSide, KnownModule::Unknown);
  for (int i = 0; i < 64; ++i) {
    const bool is_dark = symbol.Modules[i / 8 * kSide + i % 8];
    known.Row(i / 8)[i % 8] = is_dark ? KnownModule::Dark : KnownModule::Light;
  }
  return known;
}

std::optional<BlurredModules> ReadView(const DrawnSymbol& symbol, const View& view, Vector2 mistake) {
  const Photograph photograph = TakePhotograph(symbol, view);
  // The symbol stands in the middle.
  const double angle = view.Angle * std::numbers::pi / 180;
  return ReadBlurredModules(GrayImage(photograph.Grays, photograph.Width), MarkFinder(DrawSymbol()),
                            [&](double x, double y) {
                              x = view.ModuleSize * (x + mistake.X - kSide / 2.0);
                              y = view.ModuleSize * (y + mistake.Y - kSide / 2.0);
                              return Vector2{photograph.Width / 2.0 + std::cos(angle) * x - std::sin(angle) * y,
                                             photograph.Height / 2.0 + std::sin(angle) * x + std::cos(angle) * y};
                            });
}

TEST(BlurredModules, AreReadWhereNoneShowsItsOwnGray) {
  struct Case {
    View Camera;
    Vector2 Mistake;  // of the place where the symbol is said to lie, in modules
  };
  const Case cases[] = {
      {{.ModuleSize = 4, .Defocus = 1.1}, {}},
      {{.ModuleSize = 3.5, .Angle = 30, .Defocus = 1.1, .Noise = 4, .Shade = 0.3}, {0.4, -0.4}},
      {{.ModuleSize = 4, .Angle = 10, .Slant = 0.1, .Defocus = 1.1}, {0, 0.3}},
      {{.ModuleSize = 4, .Blur = 0.6}, {0.3, 0.3}},
      {{.ModuleSize = 4, .Defocus = 0.5}, {0.3, 0.3}},
  };
  const DrawnSymbol symbol = DrawSymbol();
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    const auto result = ReadView(symbol, c.Camera, c.Mistake);
    ASSERT_TRUE(result.has_value());
    int wrong = 0;
    for (size_t i = 0; i < symbol.Modules.size(); ++i) wrong += result->Modules.Pixels[i] != symbol.Modules[i];
    EXPECT_EQ(wrong, 0);
  }
}

TEST(BlurredModules, AreNotInventedWhereThereIsNoSymbol) {
  DrawnSymbol other = DrawSymbol();
  std::mt19937 random(2);
  for (uint8_t& module : other.Modules) module = random() % 2;
  EXPECT_FALSE(ReadView(other, {.ModuleSize = 4, .Defocus = 1.1}, {}).has_value());
  const DrawnSymbol paper{kSide, kSide, std::vector<uint8_t>(kSide * kSide)};
  EXPECT_FALSE(ReadView(paper, {.ModuleSize = 4, .Noise = 4}, {}).has_value());
}

}  // namespace
}  // namespace tavix
