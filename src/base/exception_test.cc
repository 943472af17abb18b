#include "base/exception.h"

#include <gtest/gtest.h>

#include "base/utf.h"

namespace tavix {
namespace {

// Paths come from the file system as they are.
TEST(Exception, SpellsBytesThatAreNoText) {
  EXPECT_EQ(Exception("No file 'M\xFCll\xC3\xA8\xE2\x82'.").Message(), "No file 'M\\xFCll\xC3\xA8\\xE2\\x82'.");
}

TEST(Exception, KeepsBothEndsOfALongMessage) {
  std::string letters;
  for (int i = 0; i < 100'000; ++i) letters += "\xC3\xA8";
  const std::string message = Exception("x'" + letters + "' is too long.").Message();
  EXPECT_LT(message.size(), 500u);
  EXPECT_TRUE(IsValidUtf8(message));
  EXPECT_TRUE(message.starts_with("x'")) << message;
  EXPECT_TRUE(message.ends_with("' is too long.")) << message;
  EXPECT_EQ(Exception(std::string("a\0b", 3)).Message(), "a?b");
}

}  // namespace
}  // namespace tavix
