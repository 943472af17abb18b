#pragma once

#include <optional>
#include <vector>

#include "imaging/gray_image.h"
#include "readers/common/module_sampler.h"
#include "readers/qr/finder_triple_locator.h"

namespace tavix {

// How a triple of finder patterns looks as a symbol of one version.
struct VersionMatch {
  int Version;
  float Timing;  // the contrast of the timing patterns between them: 1 for that of the finder patterns, 0 for none
};

// The versions that a triple may have, the likeliest first.
std::vector<VersionMatch> MatchVersions(const GrayImage& image, const FinderTriple& triple);

struct QrFormat {
  int Level;  // as in qr_tables.h
  int Mask;
};

// Both copies of the format information; the better preserved one decides. Nothing when both are destroyed.
std::optional<QrFormat> ReadQrFormat(const ModuleMatrix& modules);

}  // namespace tavix
