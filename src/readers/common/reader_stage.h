#pragma once

namespace tavix {

class ScanContext;

// A step of a scan that finds and reads symbols. Each scan makes its own.
class ReaderStage {
 public:
  virtual ~ReaderStage() = default;

  // Appends what it reads to the context's results. Called only when one of the stage's types is asked for; a stage
  // with several of them looks at GetReadTypeMask. An exception costs nothing but what the stage has not appended yet.
  virtual void Run(ScanContext& context) = 0;
};

}  // namespace tavix
