#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace tavix {

// The bytes of a font file, for as long as the object lives. A file on disk is mapped: only what is read is loaded.
class FontFile {
 public:
  // Throws IOException, which names the path, when the file cannot be read.
  explicit FontFile(std::string path);
  // A font that is only in memory has no path.
  explicit FontFile(std::vector<uint8_t> bytes);
  ~FontFile();
  FontFile(const FontFile&) = delete;
  FontFile& operator=(const FontFile&) = delete;

  const std::string& Path() const { return path_; }
  std::span<const uint8_t> Bytes() const { return bytes_; }

 private:
  std::string path_;
  std::vector<uint8_t> memory_;
  std::span<const uint8_t> bytes_;  // the mapped file, or memory_
};

}  // namespace tavix
