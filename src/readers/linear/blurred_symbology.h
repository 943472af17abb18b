#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "readers/linear/symbology_definition.h"

namespace tavix {

// How a sharp edge looks in a picture.
class EdgeShape {
 public:
  static constexpr float kReach = 2.5f;  // modules; beyond it the edge makes no difference

  // `deviation`: of the blur by lens and pixels. `smear`: how far the camera moved. Both in modules.
  EdgeShape(float deviation, float smear);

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

  // `gap`: modules of the space behind each pattern.
  BlurredTable(const PatternTable& table, bool begins_with_bar, int gap, const EdgeShape& edge);

  // Where a sample lies, in modules from the beginning of the pattern.
  static float PlaceOf(int sample) {
    return (static_cast<float>(sample) + 0.5f) / kPerModule - static_cast<float>(kDelay);
  }

  size_t Size() const { return darkness_.size() / (samples_ + kTail); }
  int Modules() const { return samples_ / kPerModule; }
  int Samples() const { return samples_; }
  bool BeginsWithBar() const { return begins_with_bar_; }
  // Samples() values and kTail more.
  const float* Darkness(size_t value) const { return &darkness_[value * (samples_ + kTail)]; }
  const float* Tail(size_t value) const { return Darkness(value) + samples_; }
  // How much darker it becomes in a module, for Samples() places.
  const float* Slopes(size_t value) const { return &slopes_[value * samples_]; }

 private:
  bool begins_with_bar_;
  int samples_;
  std::vector<float> darkness_;
  std::vector<float> slopes_;
};

// All patterns of a symbology at one blur.
class BlurredSymbology {
 public:
  BlurredSymbology(const SymbologyDefinition& symbology, const EdgeShape& edge);

  const EdgeShape& Edge() const { return edge_; }
  // The tables of what stands in a symbol of so many characters, one after the other. They live as long as this.
  std::vector<const BlurredTable*> GetTables(int characters) const;

 private:
  EdgeShape edge_;
  BlurredTable start_;
  BlurredTable characters_;
  BlurredTable stop_;
  std::optional<BlurredTable> centre_guard_;
  std::optional<BlurredTable> right_characters_;
};

// The symbology at all blurs that pictures are compared with. They are made once.
const std::vector<BlurredSymbology>& BlurSymbology(const SymbologyDefinition& symbology);

}  // namespace tavix
