#pragma once

#include <string>
#include <vector>

#include "exports/call_test_helpers.h"
#include "tavix/bar_code_generator.h"
#include "tavix/barcode_scanner.h"

// Barcodes that are drawn and read back by exported functions.

namespace tavix {

// The PNG file of these settings, which are freed.
inline std::string DrawPng(TavixHandle settings) {
  const TavixHandle generator = BarCodeGenerator_CreateBarCodeGeneratorS(settings, NoError());
  std::string png = TakeBytes(BarCodeGenerator_GenerateImageBytes(generator, NoError()));
  Tavix_FreeHandle(generator);
  Tavix_FreeHandle(settings);
  return png;
}

// The texts that a scan for one type finds in a picture's file.
inline std::vector<std::string> ScanFile(const std::string& file, int32_t type) {
  const TavixHandle stream = Tavix_CreateStream(file.data(), static_cast<int32_t>(file.size()));
  const IntPtrArray array = BarcodeScanner_ScanSBI(stream, type, false, NoError());
  Tavix_FreeHandle(stream);
  return TakeTexts(array);
}

// Small letters, none of which follows from the one before.
inline std::string MakeText(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += static_cast<char>('a' + (i * i + i / 7) % 26);
  return text;
}

}  // namespace tavix
