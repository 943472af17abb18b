#pragma once

#include <array>
#include <span>

namespace tavix {

// What stands at the sides of codewords: in PDF417 the same two guards in all rows, in MicroPDF417 a pattern that tells
// the row.
enum class Guard { Start, Stop, SideRowAddress, CenterRowAddress };

constexpr int ModulesOf(Guard guard) {
  switch (guard) {
    case Guard::Start:
      return 17;
    case Guard::Stop:
      return 18;
    default:
      return 10;
  }
}

// Samples across a guard, three a module, from one module in front of it to one behind.
class GuardSamples {
 public:
  static constexpr int kPerModule = 3;

  explicit GuardSamples(Guard guard) : count_((ModulesOf(guard) + 2) * kPerModule) {}

  static constexpr int kMost = 64;  // a multiple of 8

  int Count() const { return count_; }
  float& operator[](int i) { return values_[i]; }
  // Where a sample lies, in modules from the beginning of the guard.
  static double PlaceOf(int i) { return (i + 0.5) / kPerModule - 1; }
  // The sample in the middle of a module.
  static int MiddleOf(int module) { return (module + 1) * kPerModule + kPerModule / 2; }

  // Makes the mean 0 and the length as a vector 1, so that brightness and contrast don't matter.
  void Normalise();
  // The standard deviation that Normalise found.
  float Contrast() const { return contrast_; }
  // From -1 to 1, of normalised samples.
  float Correlate(const GuardSamples& other) const;

 private:
  // Of a value for each sample; it has to be 0 for the zeros behind them.
  template <typename GetValue>
  float Sum(GetValue get_value) const;

  int count_;
  float contrast_ = 0;
  std::array<float, kMost> values_{};  // those behind the last sample are 0
};

// The patterns of a kind of guard, darkness positive, as they look when blurred by kBlurs[blur]: one for guards, one
// for each number of a row address.
std::span<const GuardSamples> GetGuardPatterns(Guard guard, int blur);

// The standard deviations in modules of the blur that pictures are compared with.
inline constexpr std::array<double, 3> kBlurs = {0.25, 0.45, 0.65};

// The share of a sample that comes from a module whose middle is `samples` samples away, of which there are
// GuardSamples::kPerModule a module.
float ShareOfModule(int samples, int blur);

}  // namespace tavix
