#pragma once

#include <functional>
#include <vector>

#include "imaging/dark_pixels.h"
#include "imaging/vector2.h"
#include "readers/common/known_symbols.h"
#include "readers/common/scan_context.h"
#include "readers/common/scan_result.h"
#include "readers/pdf417/codeword_grid.h"
#include "readers/pdf417/guard_finder.h"
#include "readers/pdf417/guard_track.h"
#include "readers/pdf417/pdf417_text_decoder.h"

namespace tavix {

// Goes through all guards of a picture, and follows each only once.
class SymbolSearch {
 public:
  using FindSeeds = std::vector<GuardSeed> (*)(const DarkPixels&);
  // Reads the symbol beside a guard. A pixel of `image` is `scale` pixels of the scanned picture. False when nothing
  // could be read: then other places of a long guard are tried.
  using ReadSymbol = std::function<bool(const GrayImage& image, const GuardTrack& guard, double scale)>;

  explicit SymbolSearch(ScanContext& context);

  void Run(FindSeeds find_seeds, const ReadSymbol& read_symbol);
  // Appends a result, its corners in pixels of the scanned picture. What lies inside of its corners is not looked at
  // any more.
  void AddResult(Pdf417Text text, const SymbolCorners& corners, BarCodeReadType type);

 private:
  struct KnownGuard {
    GuardTrack Track;
    double Scale;
    int Failures;
  };

  // A pixel of `picture` is `scale` pixels of the scanned picture.
  void SearchPicture(const DarkPixels& picture, double scale, FindSeeds find_seeds, const ReadSymbol& read_symbol);
  void Try(const GuardSeed& seed, const ReadSymbol& read_symbol);
  KnownGuard* FindKnownGuard(Guard kind, Vector2 place);
  // Guards of symbols one above the other look like one. False when hardly anything is left of the part at the seed.
  bool CutAtKnownSymbols(GuardTrack& guard, Vector2 seed, double scale) const;
  bool IsRead(Vector2 place) const;

  ScanContext& context_;
  const KnownSymbols others_;
  std::vector<KnownGuard> guards_;
  std::vector<SymbolCorners> symbols_;
  std::vector<GuardSeed> postponed_;  // within symbols of other kinds
  double patience_;
};

}  // namespace tavix
