#pragma once

#include <csetjmp>
#include <cstdio>

namespace tavix {

// libpng and libjpeg report a fatal error through a function that must not return. Each call into them runs under this
// guard, so that the way back skips the library's frames only.
class CodecGuard {
 public:
  // False when the library failed; then Fault tells why. What `call` itself creates must need no destructor.
  template <typename Call>
  [[nodiscard]] bool Run(Call call) {
    if (setjmp(way_back_) != 0) return false;
    call();
    return true;
  }

  // For the libraries' error functions.
  [[noreturn]] void Fail(const char* fault) {
    std::snprintf(fault_, sizeof fault_, "%s", fault);
    std::longjmp(way_back_, 1);
  }
  const char* Fault() const { return fault_; }

 private:
  std::jmp_buf way_back_;
  char fault_[256] = "";
};

}  // namespace tavix
