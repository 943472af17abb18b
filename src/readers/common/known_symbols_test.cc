#include "readers/common/known_symbols.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

TEST(KnownSymbols, CoverWhatLiesInThem) {
  ScanContext context({GrayImage(1, 1)}, BarCodeReadType::Code128);
  context.GetResults().emplace_back(u"no place", BarCodeReadType::Code128);
  // A square on its corner.
  ScanResult& tilted = context.GetResults().emplace_back(u"A", BarCodeReadType::Code128);
  tilted.Points = {{50, 0}, {100, 50}, {50, 100}, {0, 50}};
  const KnownSymbols known(context);
  for (Vector2 place : {Vector2{50, 50}, {60, 40}}) EXPECT_TRUE(known.Cover(place)) << place.X;
  for (Vector2 place : {Vector2{10, 10}, {95, 95}, {200, 50}}) EXPECT_FALSE(known.Cover(place)) << place.X;
}

}  // namespace
}  // namespace tavix
