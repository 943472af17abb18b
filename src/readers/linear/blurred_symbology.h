#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "readers/linear/symbology_definition.h"

namespace tavix {

// What becomes of a point in a picture; all in modules.
struct Blur {
  enum Shape { Line, Disk };

  float Deviation;  // by lens and pixels
  float Width = 0;  // of the line along which the camera moved, or of the disk that a lens out of focus makes of it
  Shape Spread = Line;
};

// How a sharp edge looks in a picture.
class EdgeShape {
 public:
  static constexpr float kReach = 2.5f;  // modules; beyond it the edge makes no difference

  explicit EdgeShape(const Blur& blur);

  // The share of ink `distance` modules behind the edge where it begins.
  float Get(float distance) const;

 private:
  static constexpr int kFine = 16;  // shares a module
  static constexpr int kMiddle = static_cast<int>(kReach * kFine);

  std::vector<float> shares_;
};

// The patterns of a table as they look when blurred: how dark it is at samples along each, from kDelay modules in front
// of it to where it no longer makes a difference behind it.
class BlurredTable {
 public:
  static constexpr int kPerModule = 2;  // samples
  // Modules. The end of a pattern can only be judged with what follows: it belongs to the samples of the next one.
  static constexpr int kDelay = 1;
  // Samples behind the pattern's own ones.
  static constexpr int kTail = static_cast<int>((EdgeShape::kReach + kDelay) * kPerModule);

  // `gap`: modules of the space behind each pattern. `wide`: modules of a wide element, where elements are just narrow
  // or wide.
  BlurredTable(const PatternTable& table, bool begins_with_bar, int gap, const EdgeShape& edge, float wide);

  // Where a sample lies, in modules from the beginning of the pattern.
  static float PlaceOf(int sample) {
    return (static_cast<float>(sample) + 0.5f) / kPerModule - static_cast<float>(kDelay);
  }

  size_t Size() const { return samples_.size(); }
  bool BeginsWithBar() const { return begins_with_bar_; }
  // How many samples belong to a pattern: kPerModule for each of its modules.
  int Samples(size_t value) const { return samples_[value]; }
  int FewestSamples() const { return fewest_samples_; }
  int MostSamples() const { return most_samples_; }
  // Samples(value) values, with the bar that may follow, and kTail more without it.
  const float* Darkness(size_t value) const { return &darkness_[value * (most_samples_ + kTail)]; }
  const float* Tail(size_t value) const { return Darkness(value) + Samples(value); }
  // How much darker it becomes in a module, for Samples(value) places.
  const float* Slopes(size_t value) const { return &slopes_[value * most_samples_]; }
  // The sum of their squares.
  float Steepness(size_t value) const { return steepness_[value]; }

 private:
  bool begins_with_bar_;
  std::vector<int> samples_;
  int fewest_samples_;
  int most_samples_;
  std::vector<float> darkness_;
  std::vector<float> slopes_;
  std::vector<float> steepness_;
};

// How many samples some patterns have, one after the other.
struct SampleRange {
  int Fewest = 0;
  int Most = 0;

  void Add(const BlurredTable& table, int count = 1) {
    Fewest += count * table.FewestSamples();
    Most += count * table.MostSamples();
  }
};

// All patterns of a symbology at one blur.
class BlurredSymbology {
 public:
  BlurredSymbology(const SymbologyDefinition& symbology, const EdgeShape& edge, float wide);

  // Modules of a wide element.
  float Wide() const { return wide_; }
  const BlurredTable& Start() const { return start_; }
  const BlurredTable& Stop() const { return stop_; }
  // Of a symbol of so many characters.
  SampleRange GetLength(int characters) const;
  // The tables of what stands in a symbol of so many characters, one after the other. They live as long as this.
  std::vector<const BlurredTable*> GetTables(int characters) const;

 private:
  float wide_;
  BlurredTable start_;
  BlurredTable characters_;
  BlurredTable stop_;
  std::optional<BlurredTable> centre_guard_;
  std::optional<BlurredTable> right_characters_;
};

// A symbology at all blurs that pictures are compared with. Its wide elements have one width.
using BlurredVariants = std::vector<BlurredSymbology>;

// For each width that wide elements may have. They are made once.
const std::vector<BlurredVariants>& BlurSymbology(const SymbologyDefinition& symbology);

}  // namespace tavix
