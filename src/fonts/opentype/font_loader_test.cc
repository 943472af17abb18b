#include "fonts/opentype/font_loader.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <new>

#include "base/failing_memory_test_helpers.h"
#include "fonts/opentype/font_test_helpers.h"

namespace tavix {
namespace {

#ifdef TAVIX_HAS_FAILING_MEMORY
// Lists of fonts, and what faces remember, stay for as long as the process lives.
TEST(FontLoader, ReadsAllOrThrowsWhenMemoryIsLacking) {
  const std::string path = std::filesystem::path(testing::TempDir()) / ("loader_test_" + std::to_string(getpid()));
  std::ofstream(path, std::ios::binary) << TestFont{.Glyphs = {{0xF0E0, 1}, {0xF0E1, 2}}, .IsSymbol = true}.Build();
  for (int allocation = 0, is_over = false; !is_over; ++allocation) {
    std::vector<FontFaceDescriptor> faces;
    std::shared_ptr<const FontFace> face;
    bool has_thrown = false;
    good_allocations = allocation;
    try {
      faces = ScanFaces(path);
      face = LoadFace(faces.at(0));
      face->HasGlyph(U'\u05D0');
      face->GetCharacter(2);
    } catch (const std::bad_alloc&) {
      has_thrown = true;
    } catch (const std::exception&) {
    }
    is_over = good_allocations.exchange(-1) >= 0;
    EXPECT_TRUE(has_thrown || face) << allocation;
    if (!face) continue;
    EXPECT_EQ(face->FullNames, std::vector<std::u16string>{u"Test"}) << allocation;
    EXPECT_TRUE(face->HasGlyph(U'\u05D0')) << allocation;
    EXPECT_EQ(face->GetCharacter(2), 0xF0E1) << allocation;
  }
  std::filesystem::remove(path);
}
#endif

}  // namespace
}  // namespace tavix
