#include "readers/pdf417/micro_pdf417_reader.h"

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "readers/common/scan_context.h"
#include "readers/pdf417/micro_pdf417_grid.h"
#include "readers/pdf417/pdf417_text_decoder.h"
#include "readers/pdf417/symbol_search.h"

namespace tavix {

void MicroPdf417Reader::Run(ScanContext& context) {
  SymbolSearch search(context);
  GridCorrector corrector([](std::span<const int>) { return true; });
  search.Run(FindRowAddresses, [&](const GrayImage& image, const GuardTrack& guard, double scale) {
    return ReadMicroPdf417Grid(image, guard, [&](CodewordGrid grid) {
      for (Vector2& corner : grid.Corners) corner = scale * corner;
      const SymbolCorners corners = grid.Corners;
      const std::optional<std::vector<int>> codewords = corrector.Correct(std::move(grid));
      if (!codewords) return false;
      search.AddResult(DecodePdf417Text(*codewords), corners, BarCodeReadType::MicroPdf417);
      return true;
    });
  });
}

}  // namespace tavix
