#include "readers/linear/pharmacode_reader.h"

#include <gtest/gtest.h>

#include "readers/linear/line_test_helpers.h"

namespace tavix {
namespace {

TEST(PharmacodeReader, ReadsNarrowAndWideBarsBetweenEqualSpaces) {
  ExpectResult(ReadLine(ReadPharmacode, {20, 2, 3, 6, 3, 2, 3, 6, 20}), {BarCodeReadType::Pharmacode, u"20"});
  ExpectResult(ReadLine(ReadPharmacode, {20, 2, 3, 2, 3, 2, 3, 2, 3, 6, 20}), {BarCodeReadType::Pharmacode, u"32"});
  // Three bars, bars of one kind, a narrow quiet zone, unequal spaces, the stems of four letters.
  for (const std::vector<int32_t>& runs :
       {std::vector<int32_t>{20, 2, 3, 6, 3, 2, 20}, std::vector<int32_t>{20, 2, 3, 2, 3, 2, 3, 2, 20},
        std::vector<int32_t>{20, 2, 3, 6, 3, 2, 3, 6, 13}, std::vector<int32_t>{20, 2, 3, 6, 6, 2, 3, 6, 20},
        std::vector<int32_t>{60, 4, 6, 7, 6, 4, 6, 7, 60}}) {
    ExpectResult(ReadLine(ReadPharmacode, runs), {});
  }
}

TEST(PharmacodeReader, LeavesStripesWithAThinOneAtAnEndToThoseWhoAskForThem) {
  auto read = [](size_t bars, size_t narrow, BarCodeReadType types = BarCodeReadType::AllSupportedTypes) {
    std::vector<int32_t> runs(2 * bars + 1, 3);
    for (size_t bar = 0; bar < bars; ++bar) runs[2 * bar + 1] = bar == narrow ? 2 : 6;
    runs.front() = runs.back() = 40;
    return ReadLine(ReadPharmacode, runs, types);
  };
  ExpectResult(read(12, 11), {});
  ExpectResult(read(12, 11, BarCodeReadType::Pharmacode), {BarCodeReadType::Pharmacode, u"8189"});
  ExpectResult(read(12, 0), {});
  ExpectResult(read(12, 5), {BarCodeReadType::Pharmacode, u"8126"});
  ExpectResult(read(5, 4), {BarCodeReadType::Pharmacode, u"61"});
}

}  // namespace
}  // namespace tavix
