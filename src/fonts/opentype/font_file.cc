#include "fonts/opentype/font_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <utility>

#include "base/exception.h"

namespace tavix {

FontFile::FontFile(std::string path) : path_(std::move(path)) {
  auto fail = [this](const char* reason) {
    return IOException("The font file \"" + path_ + "\" cannot be read: " + reason + ".");
  };
  int file = open(path_.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);  // a pipe must not hold us up
  if (file < 0) throw fail(std::strerror(errno));

  struct stat status = {};
  bool is_file = fstat(file, &status) == 0 && S_ISREG(status.st_mode);
  size_t size = is_file ? static_cast<size_t>(status.st_size) : 0;
  void* data = size > 0 ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : nullptr;
  int error = errno;
  close(file);
  if (!is_file) throw fail("it is not a regular file");
  if (data == MAP_FAILED) throw fail(std::strerror(error));
  bytes_ = {static_cast<const uint8_t*>(data), size};
}

FontFile::FontFile(std::vector<uint8_t> bytes) : memory_(std::move(bytes)), bytes_(memory_) {}

FontFile::~FontFile() {
  if (memory_.empty() && !bytes_.empty()) munmap(const_cast<uint8_t*>(bytes_.data()), bytes_.size());
}

}  // namespace tavix
