#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/point.h"
#include "readers/common/scan_result.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// One result of a scan as callers hold it.
class BarcodeInfo {
 public:
  explicit BarcodeInfo(const ScanResult& result)
      : DataString(result.GetText()),
        BarCodeReadType(result.ReadType),
        CheckSum(result.CheckSum),
        corners_(result.Points) {}

  // The four corners of the symbol; none when its place is not known. Throws IndexOutOfRangeException when only some of
  // them are.
  std::vector<Point> Vertexes() const;
  // Text, type and corners in one line. Throws IndexOutOfRangeException without four corners.
  std::u16string ToString() const;

  std::u16string DataString;
  tavix::BarCodeReadType BarCodeReadType;
  // The check characters that were found right; absent when the symbol has none.
  std::optional<std::u16string> CheckSum;

 private:
  std::vector<Point> corners_;
};

}  // namespace tavix
