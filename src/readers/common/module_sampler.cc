#include "readers/common/module_sampler.h"

#include <algorithm>
#include <cmath>

#include "imaging/window_sums.h"

namespace tavix {
namespace {

constexpr int kRadius = 5;  // of the surroundings that tell what dark and light are

// Turned over its diagonal, so that what was done along rows can be done along columns.
FloatImage Transpose(const FloatImage& image) {
  FloatImage turned(image.Height, image.Width, kUnfilled);
  for (int y = 0; y < image.Height; ++y) {
    for (int x = 0; x < image.Width; ++x) turned.Row(x)[y] = image.Row(y)[x];
  }
  return turned;
}

// Along rows, then along columns. The modules at the edges stand for those outside.
template <typename Filter>
FloatImage FilterBothWays(const FloatImage& image, Filter filter) {
  auto along_rows = [&](const FloatImage& source) {
    FloatImage result(source.Width, source.Height, kUnfilled);
    for (int y = 0; y < source.Height; ++y) filter(source.Row(y), result.Row(y), source.Width);
    return result;
  };
  return Transpose(along_rows(Transpose(along_rows(image))));
}

// Takes the least or the greatest gray around each module.
template <typename Pick>
FloatImage FindExtremes(const FloatImage& grays, Pick pick) {
  return FilterBothWays(grays, [&](const float* from, float* to, int width) {
    for (int x = 0; x < width; ++x) {
      to[x] = *pick(from + std::max(x - kRadius, 0), from + std::min(x + kRadius + 1, width));
    }
  });
}

FloatImage Blur(const FloatImage& grays, float share) {
  return FilterBothWays(grays, [&](const float* from, float* to, int width) {
    to[0] = from[0] + share * (from[1] - from[0]);
    for (int x = 1; x < width - 1; ++x) to[x] = from[x] + share * (from[x - 1] + from[x + 1] - 2 * from[x]);
    to[width - 1] = from[width - 1] + share * (from[width - 2] - from[width - 1]);
  });
}

}  // namespace

// Looks for grays that give the seen ones when they are blurred: what is missing is added again and again. That the
// modules are as dark or light as ink and paper around them, and never more, settles what blur has made uncertain.
FloatImage RemoveBlur(const FloatImage& grays, float share) {
  constexpr int kRounds = 16;
  const FloatImage least = FindExtremes(grays, std::min_element<const float*>);
  const FloatImage greatest = FindExtremes(grays, std::max_element<const float*>);
  FloatImage sharp = grays.Clone();
  for (int round = 0; round < kRounds; ++round) {
    const FloatImage blurred = Blur(sharp, share);
    for (size_t i = 0; i < sharp.Pixels.size(); ++i) {
      const float gray = sharp.Pixels[i] + grays.Pixels[i] - blurred.Pixels[i];
      sharp.Pixels[i] = std::clamp(gray, least.Pixels[i], greatest.Pixels[i]);
    }
  }
  return sharp;
}

FloatImage WeakenShadows(const FloatImage& grays) {
  constexpr float kNoise = 8;  // gray levels: differences below that should not grow
  FloatImage logarithms = grays.Clone();
  for (float& gray : logarithms.Pixels) gray = std::log(gray + kNoise);
  return logarithms;
}

ModuleMatrix SeparateModules(const FloatImage& grays) {
  const FloatImage means = ComputeWindowMeans(grays, kRadius);
  ModuleMatrix modules(grays.Width, grays.Height, kUnfilled);
  for (size_t i = 0; i < modules.Pixels.size(); ++i) modules.Pixels[i] = grays.Pixels[i] < means.Pixels[i];
  return modules;
}

ModuleMatrix SeparateModules(const FloatImage& grays, ModuleFlaw flaw) {
  switch (flaw) {
    case ModuleFlaw::None:
      return SeparateModules(grays);
    case ModuleFlaw::Shadow:
      return SeparateModules(WeakenShadows(grays));
    case ModuleFlaw::LightBlur:
      return SeparateModules(RemoveBlur(grays, 0.2f));
    case ModuleFlaw::HeavyBlur:
      return SeparateModules(RemoveBlur(grays, 0.25f));
  }
  return {};
}

}  // namespace tavix
