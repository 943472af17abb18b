#include "readers/pdf417/pdf417_reader.h"

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "readers/common/scan_context.h"
#include "readers/pdf417/pdf417_grid.h"
#include "readers/pdf417/pdf417_text_decoder.h"
#include "readers/pdf417/symbol_search.h"

namespace tavix {

void Pdf417Reader::Run(ScanContext& context) {
  SymbolSearch search(context);
  // The first codeword tells how many there are.
  GridCorrector corrector(
      [](std::span<const int> codewords) { return codewords[0] == static_cast<int>(codewords.size()); });
  search.Run(FindPdf417Guards, [&](const GrayImage& image, const GuardTrack& guard, double scale) {
    std::optional<CodewordGrid> grid = ReadPdf417Grid(image, guard);
    if (!grid) return false;
    for (Vector2& corner : grid->Corners) corner = scale * corner;
    const SymbolCorners corners = grid->Corners;
    const std::optional<std::vector<int>> codewords = corrector.Correct(std::move(*grid));
    if (!codewords) return false;
    search.AddResult(DecodePdf417Text(std::span(*codewords).subspan(1)), corners, BarCodeReadType::Pdf417);
    return true;
  });
}

}  // namespace tavix
