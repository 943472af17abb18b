#include "readers/linear/linear_reading_driver.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <string_view>
#include <utility>

#include "readers/common/scan_context.h"
#include "readers/linear/pharmacode_reader.h"
#include "readers/linear/two_of_five_reader.h"

namespace tavix {
namespace {

using enum BarCodeReadType;
using ::testing::Contains;
using ::testing::ResultOf;

TEST(LinearReadingDriver, KeepsAPharmacodeWithAChanceReadingInItsBars) {
  // Narrow bars have 2 pixels, wide ones 6, spaces 4.
  GrayImage picture(116, 80, 255);
  for (int y = 10; y < 70; ++y) {
    int x = 20;
    for (char bar : std::string_view("NNWWNWNNWW")) {
      const int width = bar == 'W' ? 6 : 2;
      std::fill_n(picture.Row(y) + x, width, 0);
      x += width + 4;
    }
  }
  ScanContext context({std::move(picture)}, AllSupportedTypes);
  context.GetReaderSet().Add(ReadPharmacode);
  context.GetReaderSet().Add(ReadMatrix2of5);
  LinearReadingDriver().Run(context);
  EXPECT_THAT(context.GetResults(),
              Contains(ResultOf([](const ScanResult& result) { return result.GetText(); }, u"1234")));
}

}  // namespace
}  // namespace tavix
