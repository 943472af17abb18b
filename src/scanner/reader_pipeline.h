#pragma once

#include <memory>
#include <span>

#include "readers/common/reader_stage.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

class ScanContext;

// A stage and what it is for.
struct ReaderStageRow {
  BarCodeReadType Types;  // it runs when one of these is asked for
  std::unique_ptr<ReaderStage> (*Create)();
};

template <class Stage>
std::unique_ptr<ReaderStage> CreateStage() {
  return std::make_unique<Stage>();
}

// All stages, in the order in which they run.
std::span<const ReaderStageRow> ReaderStages();

// Runs those of the stages that are for the context's types one after another, then merges and filters what they found.
// A stage that fails costs nobody else's results; only when nothing at all was found its exception leaves here. Throws
// BarcodeException when there is no reader for the types.
void RunReaders(ScanContext& context, std::span<const ReaderStageRow> stages = ReaderStages());

}  // namespace tavix
