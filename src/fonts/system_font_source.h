#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tavix {

// Folders to take fonts from. Among equal faces those of the source with the higher priority win.
struct FontSource {
  std::vector<std::string> Folders;
  int32_t Priority = 0;
};

// Where the system and its user keep their fonts.
FontSource SystemFontSource();

// Every file in and below the folders, in an order that does not depend on the machine. Folders that are missing or
// closed to us are skipped, and linked ones entered once.
std::vector<std::string> ListFontFiles(const FontSource& source);

}  // namespace tavix
