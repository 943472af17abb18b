#include "readers/linear/blurred_symbology.h"

#include <cmath>
#include <cstdint>
#include <map>
#include <mutex>
#include <numeric>
#include <span>

namespace tavix {
namespace {

// The last element is a bar.
bool BeginsWithBar(const PatternTable& stop) { return stop.ElementCount() % 2 == 1; }

}  // namespace

EdgeShape::EdgeShape(float deviation, float smear) {
  const int steps = smear > 0 ? 15 : 1;
  for (int i = 0; i <= 2 * kMiddle; ++i) {
    const float distance = static_cast<float>(i - kMiddle) / kFine;
    float sum = 0;
    for (int step = 0; step < steps; ++step) {
      const float moved = smear * ((static_cast<float>(step) + 0.5f) / static_cast<float>(steps) - 0.5f);
      sum += std::erfc(-(distance + moved) / (deviation * std::sqrt(2.0f))) / 2;
    }
    shares_.push_back(sum / static_cast<float>(steps));
  }
}

float EdgeShape::Get(float distance) const {
  const float place = distance * kFine + kMiddle;
  if (place <= 0) return 0;
  if (place >= 2 * kMiddle) return 1;
  const int i = static_cast<int>(place);
  return shares_[i] + (place - static_cast<float>(i)) * (shares_[i + 1] - shares_[i]);
}

BlurredTable::BlurredTable(const PatternTable& table, bool begins_with_bar, int gap, const EdgeShape& edge)
    : begins_with_bar_(begins_with_bar) {
  const std::span<const uint8_t> first = table.Widths(0);
  samples_ = std::accumulate(first.begin(), first.end(), gap) * kPerModule;
  const int count = samples_ + kTail;
  darkness_.resize(table.Size() * count);
  slopes_.resize(table.Size() * samples_);
  for (size_t value = 0; value < table.Size(); ++value) {
    float start = 0;
    bool is_bar = begins_with_bar;
    for (uint8_t width : table.Widths(static_cast<int>(value))) {
      const float end = start + width;
      auto get_darkness = [&](float place) { return edge.Get(place - start) - edge.Get(place - end); };
      for (int i = 0; is_bar && i < count; ++i) {
        constexpr float kNear = 0.1f;
        const float place = PlaceOf(i);
        darkness_[value * count + i] += get_darkness(place);
        if (i >= samples_) continue;
        slopes_[value * samples_ + i] += (get_darkness(place + kNear) - get_darkness(place - kNear)) / (2 * kNear);
      }
      start = end;
      is_bar = !is_bar;
    }
  }
}

BlurredSymbology::BlurredSymbology(const SymbologyDefinition& symbology, const EdgeShape& edge)
    : edge_(edge),
      start_(symbology.Start, true, symbology.GapElements(), edge),
      characters_(symbology.Characters, (symbology.Start.ElementCount() + symbology.GapElements()) % 2 == 0,
                  symbology.GapElements(), edge),
      stop_(symbology.Stop, BeginsWithBar(symbology.Stop), 0, edge) {
  if (!symbology.HasHalves()) return;
  centre_guard_.emplace(symbology.CentreGuard, characters_.BeginsWithBar(), 0, edge);
  right_characters_.emplace(symbology.RightCharacters, !characters_.BeginsWithBar(), 0, edge);
}

std::vector<const BlurredTable*> BlurredSymbology::GetTables(int characters) const {
  std::vector<const BlurredTable*> tables = {&start_};
  for (int i = 0; i < characters; ++i) {
    if (centre_guard_ && 2 * i == characters) tables.push_back(&*centre_guard_);
    tables.push_back(right_characters_ && 2 * i >= characters ? &*right_characters_ : &characters_);
  }
  tables.push_back(&stop_);
  return tables;
}

const std::vector<BlurredSymbology>& BlurSymbology(const SymbologyDefinition& symbology) {
  static std::mutex mutex;
  static std::map<const SymbologyDefinition*, std::vector<BlurredSymbology>> known;
  const std::lock_guard lock(mutex);
  std::vector<BlurredSymbology>& blurred = known[&symbology];
  if (blurred.empty()) {
    for (float deviation : {0.35f, 0.5f, 0.65f, 0.8f}) blurred.emplace_back(symbology, EdgeShape(deviation, 0));
    for (float smear : {1.7f, 2.5f}) blurred.emplace_back(symbology, EdgeShape(0.35f, smear));
  }
  return blurred;
}

}  // namespace tavix
