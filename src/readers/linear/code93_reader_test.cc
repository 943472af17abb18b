#include "readers/linear/code93_reader.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "readers/linear/line_test_helpers.h"
#include "symbology/code93_patterns.h"

namespace tavix {
namespace {

using enum BarCodeReadType;

std::vector<int32_t> Code93Runs(const std::vector<int>& values) {
  std::string widths(kCode93StartStopWidths);
  for (int value : values) widths += kCode93Widths[value];
  return ToRuns(widths + std::string(kCode93StartStopWidths) + "1");
}

TEST(Code93Reader, KeepsShiftCharactersApartFromTheirLetters) {
  // TEST93, and 1YJ, whose check characters are both shift characters.
  ExpectResult(ReadLine(ReadCode93, Code93Runs({29, 14, 28, 29, 9, 3, 41, 6})), {Code93Standard, u"TEST93", u"+6"});
  ExpectResult(ReadLine(ReadCode93, Code93Runs({1, 34, 19, 43, 46})), {Code93Standard, u"1YJ", u"($)(+)"});
  ExpectResult(ReadLine(ReadCode93Extended, Code93Runs({1, 34, 19, 43, 46})), {Code93Extended, u"1YJ", u"($)(+)"});
  ExpectResult(ReadLine(ReadCode93, Code93Runs({1, 34, 19, 43, 45})), {});
  // "a" is (+) and A.
  ExpectResult(ReadLine(ReadCode93Extended, Code93Runs({46, 10, 8, 25})), {Code93Extended, u"a", u"8P"});
  ExpectResult(ReadLine(ReadCode93, Code93Runs({46, 10, 8, 25})), {});
}

}  // namespace
}  // namespace tavix
