#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "tavix/tavix.h"

// Calls of exported functions, as tests write them.

namespace tavix {

// The error slot of one call: f(arguments..., NoError()). The call must succeed.
class NoError {
 public:
  ~NoError() { EXPECT_EQ(text_, nullptr) << text_; }
  operator char**() { return &text_; }

 private:
  char* text_ = nullptr;
};

// The text of the failure that `call` reports through the slot it is given; empty when it succeeds.
template <class Call>
std::string FailureOf(Call call) {
  char* text = nullptr;
  call(&text);
  std::string failure = text ? text : "";
  Tavix_FreeHGlobal(text);
  return failure;
}

// A returned text, which is freed.
inline std::string Take(char* text) {
  std::string result = text ? text : "(null)";
  Tavix_FreeHGlobal(text);
  return result;
}

// Returned bytes, whose buffer is freed.
inline std::string TakeBytes(const IntPtrArray& array) {
  void* buffer = reinterpret_cast<void*>(array.slots[0]);
  std::string bytes(static_cast<const char*>(buffer), array.count);
  Tavix_FreeHGlobal(buffer);
  return bytes;
}

// Returned texts, which are freed with their list.
inline std::vector<std::string> TakeTexts(const IntPtrArray& array) {
  auto* addresses = reinterpret_cast<char**>(array.slots[0]);
  EXPECT_NE(addresses, nullptr);
  std::vector<std::string> texts;
  for (int i = 0; i < array.count; ++i) texts.push_back(Take(addresses[i]));
  Tavix_FreeHGlobal(addresses);
  return texts;
}

}  // namespace tavix
