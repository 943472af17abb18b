#pragma once

#include <vector>

namespace tavix {

class PatternScanLine;

// Reads one scan line for one type and hands what it finds to PatternScanLine::AddResult. Readers have no state.
using LinearReader = void (*)(PatternScanLine& line);

// The linear readers of one scan, in the order in which they see each line.
class ReaderSet {
 public:
  void Add(LinearReader reader) { readers_.push_back(reader); }
  bool IsEmpty() const { return readers_.empty(); }

  // Lets every reader read the line. An exception costs that reader the line, nothing else; only lack of memory
  // (std::bad_alloc) gets out.
  void Run(PatternScanLine& line) const;

 private:
  std::vector<LinearReader> readers_;
};

}  // namespace tavix
