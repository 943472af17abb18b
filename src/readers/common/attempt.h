#pragma once

#include <exception>
#include <new>

namespace tavix {

// Runs a step whose failure may cost nothing but its own results: one odd spot in a picture must not hide the barcodes
// beside it. Returns what the step threw, null when it did not. Lack of memory (std::bad_alloc) gets out.
template <typename Step>
std::exception_ptr Attempt(Step&& step) {
  try {
    step();
  } catch (const std::bad_alloc&) {
    throw;
  } catch (const std::exception&) {
    return std::current_exception();
  }
  return nullptr;
}

}  // namespace tavix
