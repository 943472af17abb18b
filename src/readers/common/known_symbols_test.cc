#include "readers/common/known_symbols.h"

#include <gmock/gmock.h>

namespace tavix {
namespace {

TEST(KnownSymbols, PutsWhatLiesInThemBehindAllElse) {
  ScanContext context({GrayImage(1, 1)}, BarCodeReadType::Code128);
  context.GetResults().emplace_back(u"no place", BarCodeReadType::Code128);
  // A square on its corner.
  ScanResult& tilted = context.GetResults().emplace_back(u"A", BarCodeReadType::Code128);
  tilted.Points = {{50, 0}, {100, 50}, {50, 100}, {0, 50}};
  std::vector<Vector2> places = {{50, 50}, {10, 10}, {60, 40}, {95, 95}, {200, 50}};
  KnownSymbols(context).PutLast(places, [](Vector2 place) { return place; });
  std::vector<double> columns;
  for (Vector2 place : places) columns.push_back(place.X);
  EXPECT_THAT(columns, testing::ElementsAre(10, 95, 200, 50, 60));
}

}  // namespace
}  // namespace tavix
