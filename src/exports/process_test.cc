// What may happen to the process around the library.
#include <gtest/gtest.h>
#include <malloc.h>
#include <unistd.h>

#include <cstdlib>
#include <string>
#include <thread>

#include "exports/call_test_helpers.h"
#include "tavix/bar_code_generator.h"
#include "tavix/barcode_scanner.h"
#include "tavix/barcode_settings.h"

namespace tavix {
namespace {

std::string DrawAndScan() {
  TavixHandle settings = BarcodeSettings_CreateBarcodeSettings(nullptr);
  BarcodeSettings_set_Data(settings, "Box 4711", nullptr);
  TavixHandle generator = BarCodeGenerator_CreateBarCodeGeneratorS(settings, nullptr);
  IntPtrArray png = BarCodeGenerator_GenerateImageBytes(generator, nullptr);
  void* bytes = reinterpret_cast<void*>(png.slots[0]);
  TavixHandle stream = Tavix_CreateStream(bytes, png.count);
  std::string text = Take(BarcodeScanner_ScanOneS(stream, nullptr));
  Tavix_FreeHGlobal(bytes);
  for (TavixHandle used : {settings, generator, stream}) Tavix_FreeHandle(used);
  return text;
}

// Registered before the library builds its tables, this runs after they would be destroyed.
bool draws_at_the_end = false;
const int registered = std::atexit([] {
  if (draws_at_the_end) _exit(DrawAndScan() == "Box 4711" ? 0 : 1);
});

TEST(Process, DrawsAndScansUntilItsVeryEnd) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  ASSERT_EQ(registered, 0);
  auto end = [] {
    mallopt(M_PERTURB, 0x5A);  // overwrites what is freed: nobody gets away with using it
    DrawAndScan();
    draws_at_the_end = true;
    std::exit(1);
  };
  EXPECT_EXIT(end(), ::testing::ExitedWithCode(0), "");
  EXPECT_EXIT(std::thread(end).join(), ::testing::ExitedWithCode(0), "");  // any thread may end the process
}

}  // namespace
}  // namespace tavix
