#pragma once

#include <exception>
#include <string>

#include "base/exception.h"
#include "base/memory_exception.h"

namespace tavix {

// What the asynchronous functions return: they have done their work, or failed, on the caller's thread.
struct Task {
  std::string Fault;  // empty when the work is done

  // A fault of the work itself is the task's; what is wrong with the arguments is reported at once.
  template <class Work>
  void Run(Work work) {
    try {
      work();
    } catch (const ObjectDisposedException&) {
      throw;
    } catch (const std::exception& fault) {
      Fault = DescribeFailure(fault);
    }
  }
};

}  // namespace tavix
