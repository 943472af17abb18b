#include "scanner/reader_pipeline.h"

#include <algorithm>
#include <exception>
#include <iterator>
#include <string>

#include "base/exception.h"
#include "readers/aztec/aztec_reader.h"
#include "readers/common/attempt.h"
#include "readers/common/scan_context.h"
#include "readers/linear/linear_reading_driver.h"
#include "readers/qr/qr_reader.h"
#include "scanner/reader_registry.h"
#include "scanner/result_post_processor.h"

namespace tavix {

std::vector<ReaderStageRow>& ReaderStages() {
  using enum BarCodeReadType;
  static std::vector<ReaderStageRow> rows = {
      {kScanLineTypes, true, CreateStage<LinearReadingDriver>},
      // DataMatrix
      // GS1DataMatrix
      // Postal
      // Pdf417
      {QR | MicroQR, true, CreateStage<QrReader>},
      // MicroPdf417
      {Aztec, true, CreateStage<AztecReader>},
  };
  return rows;
}

std::vector<ReaderStageRow> ChooseStages(std::span<const ReaderStageRow> rows, BarCodeReadType types) {
  std::vector<ReaderStageRow> chosen;
  std::copy_if(rows.begin(), rows.end(), std::back_inserter(chosen), [&](const ReaderStageRow& row) {
    return types == BarCodeReadType::AllSupportedTypes ? row.InFullScan : HasAny(types, row.Types);
  });
  return chosen;
}

void RunReaders(ScanContext& context) {
  context.GetReaderSet() = CreateReaders(context.GetReadTypeMask());
  std::vector<ReaderStageRow> stages = ChooseStages(ReaderStages(), context.GetReadTypeMask());
  if (context.GetReaderSet().IsEmpty()) {
    std::erase_if(stages, [](const ReaderStageRow& stage) { return stage.Types == kScanLineTypes; });
  }
  if (stages.empty()) {
    throw BarcodeException("There is no reader for the barcode types " +
                           std::to_string(static_cast<int64_t>(context.GetReadTypeMask())) + ".");
  }

  std::exception_ptr first_failure;
  for (const ReaderStageRow& stage : stages) {
    if (context.IsTimeUp()) break;
    std::exception_ptr failure = Attempt([&] { stage.Create()->Run(context); });
    if (!first_failure) first_failure = failure;
  }
  PostProcessResults(context);
  if (first_failure && context.GetResults().empty()) std::rethrow_exception(first_failure);
}

}  // namespace tavix
