// Whether the tests and examples call every function of the public headers. A function counts as called when its name
// stands there, or when a macro joins it together: Point_##name with that name in the same file.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "exports/call_test_helpers.h"

namespace tavix {
namespace {

std::string Read(const std::filesystem::path& path) {
  std::ostringstream text;
  text << std::ifstream(path).rdbuf();
  return text.str();
}

// Names in the order of the text; "##" belongs to the name before or behind it.
std::vector<std::string> Words(const std::string& text) {
  std::vector<std::string> words(1);
  for (char c : text) {
    if (isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '#') {
      words.back() += c;
    } else if (!words.back().empty()) {
      words.emplace_back();
    }
  }
  return words;
}

std::set<std::string> CalledIn(const std::string& text) {
  const std::vector<std::string> words = Words(text);
  std::set<std::string> called(words.begin(), words.end());
  for (const std::string& word : words) {
    const size_t joint = word.find("##");
    if (joint == word.npos) continue;
    // One side is the parameter of a macro.
    const std::string before = word.substr(0, joint), behind = word.substr(joint + 2);
    for (const std::string& argument : words)
      called.insert(behind.starts_with('_') ? argument + behind : before + argument);
  }
  return called;
}

TEST(PublicFunctions, AreAllTried) {
  const std::filesystem::path root = TAVIX_SOURCE_DIR;
  std::set<std::string> called;
  for (const char* folder : {"src/exports", "examples"}) {
    for (const auto& file : std::filesystem::directory_iterator(root / folder)) {
      const std::string name = file.path().filename();
      if (name.ends_with("_test.cc") || name.ends_with(".c") || name.ends_with("_test_helpers.h"))
        called.merge(CalledIn(Read(file)));
    }
  }
  int count = 0;
  for (const auto& header : std::filesystem::directory_iterator(root / "include/tavix")) {
    std::istringstream lines(Read(header));
    for (std::string line; std::getline(lines, line);) {
      if (!line.starts_with("TAVIX_API ")) continue;
      const std::string function = Words(line.substr(0, line.find('('))).back();
      EXPECT_TRUE(called.contains(function)) << function;
      ++count;
    }
  }
  EXPECT_GT(count, 0);
}

}  // namespace
}  // namespace tavix
