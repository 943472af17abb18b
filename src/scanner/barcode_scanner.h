#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/stream.h"
#include "scanner/barcode_info.h"
#include "symbology/bar_code_type.h"

namespace tavix {

// Finds and reads the barcodes in a picture. With a type it looks for that type alone, else for all but Micro QR.
//
// The picture is a file, or a stream, which is read from its start; when a type is given from its current position. A
// stream keeps its position. What can go wrong, in the order in which it is looked at: Exception for a type that can't
// be scanned for, ArgumentException for a path that names no file, ArgumentNullException for no stream,
// ArgumentException for bytes that are no picture. A picture without barcodes is no failure.
class BarcodeScanner {
 public:
  // The texts of all barcodes. On request each with its check characters behind it, when they are no part of it.
  static std::vector<std::u16string> Scan(const std::string& path, std::optional<BarCodeType> type = {},
                                          bool include_check_sum = false);
  static std::vector<std::u16string> Scan(Stream* stream, std::optional<BarCodeType> type = {},
                                          bool include_check_sum = false);

  // The first of these texts; empty when there is none.
  static std::u16string ScanOne(const std::string& path, std::optional<BarCodeType> type = {},
                                bool include_check_sum = false);
  static std::u16string ScanOne(Stream* stream, std::optional<BarCodeType> type = {}, bool include_check_sum = false);

  static std::vector<BarcodeInfo> ScanInfo(const std::string& path, std::optional<BarCodeType> type = {});
};

}  // namespace tavix
