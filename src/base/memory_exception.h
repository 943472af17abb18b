#pragma once

#include <cstddef>
#include <exception>
#include <new>

namespace tavix {

// Lack of memory for something large. Like every std::bad_alloc it passes by those who go on after other failures.
class MemoryException : public std::bad_alloc {
 public:
  explicit MemoryException(size_t size);
  const char* what() const noexcept override { return message_; }

 private:
  char message_[64];  // a string would need memory
};

// For system calls that fail, by their errno: throws a std::bad_alloc when there is no memory or no file descriptor for
// now. Whoever remembers what is there would take the rest for missing for good.
void ThrowIfLacking(int error);

// To be asked before libraries that do not fail when they lack memory: they end the process, or remember that there is
// nothing where they could load nothing.
bool HasPlentyOfMemory();

// The message for callers, whoever threw.
const char* DescribeFailure(const std::exception& failure);

}  // namespace tavix
