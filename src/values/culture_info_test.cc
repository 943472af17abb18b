#include "values/culture_info.h"

#include <gtest/gtest.h>
#include <unicode/uclean.h>

#include <cstdlib>
#include <exception>

namespace tavix {
namespace {

// Whether ICU gets memory. Its functions are set once and for all, so this takes a process of its own.
bool has_memory = true;

void AskWithoutMemory() {
  UErrorCode status = U_ZERO_ERROR;
  u_setMemoryFunctions(
      nullptr, [](const void*, size_t size) { return has_memory ? std::malloc(size) : nullptr; },
      [](const void*, void* memory, size_t size) { return has_memory ? std::realloc(memory, size) : nullptr; },
      [](const void*, void* memory) { std::free(memory); }, &status);
  CultureInfo::GetCultureInfo("fr-FR")->NumberFormat();
  auto german = CultureInfo::GetCultureInfo("de-DE");
  has_memory = false;
  try {
    german->NumberFormat();
  } catch (const std::exception&) {
    // What matters is the next call.
  }
  has_memory = true;
  std::exit(german->NumberFormat()->DecimalSeparator == u"," ? 0 : 1);
}

TEST(CultureInfo, KeepsNoFormatFromALackOfMemory) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(AskWithoutMemory(), ::testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace tavix
