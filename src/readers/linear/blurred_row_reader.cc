#include "readers/linear/blurred_row_reader.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <utility>
#include <vector>

#include "readers/linear/blurred_symbology.h"

namespace tavix {
namespace {

constexpr int kPerModule = BlurredTable::kPerModule;
constexpr int kQuiet = 2;  // modules of paper that are compared, too, on either side

// Where the modules of a symbol lie in a profile. Seen from the side, those at one end are wider.
struct ModuleGrid {
  float First = 0;  // the place of the first module
  float Width = 0;  // of all modules
  int Modules = 0;
  float Slope = 0;  // by this share the first module is wider than those in the middle

  float GetPlace(float module) const {
    const float share = module / static_cast<float>(Modules);
    return First + Width * (share + Slope * share * (1 - share));
  }
};

// What a symbol may look like: how many characters it has, how blurred it is, where it lies.
struct Guess {
  const BlurredSymbology* Symbology;
  int Characters;
  ModuleGrid Grid;
  float GuardError = 0;
};

// Values for the first patterns of a symbol.
struct Path {
  std::u16string Values;
  float Error = 0;   // the sum of the squares of how much darker or lighter the profile is
  float Offset = 0;  // in modules, of the last pattern from where the grid has it
};

class ProfileMatcher {
 public:
  ProfileMatcher(const BarProfile& profile, const Guess& guess)
      : profile_(profile), guess_(guess), tables_(guess.Symbology->GetTables(guess.Characters)) {}

  // How unlike the profile is to the guards, which are the same in all symbols: 0 when they are alike.
  float MeasureGuardError() const {
    const BlurredTable& start = *tables_.front();
    const BlurredTable& stop = *tables_.back();
    // Beside a guard stands a character that is not known yet.
    constexpr int kUnknown = 2 * BlurredTable::kDelay * kPerModule;
    return MeasureError(start, 0, 0, start.Samples() - kUnknown / 2) +
           MeasureError(stop, guess_.Grid.Modules - stop.Modules(), kUnknown, stop.Samples() + kUnknown);
  }

  // The values that look most like the profile. `most_paths`: how many beginnings are followed at a time.
  Path Match(size_t most_paths) const {
    std::vector<Path> paths(1);
    for (int i = -kQuiet * kPerModule; i < 0; ++i) {
      const float darkness = GetDarkness(BlurredTable::PlaceOf(i));
      paths[0].Error += darkness * darkness;
    }
    int module = 0;
    for (size_t i = 0; i < tables_.size(); ++i) {
      paths = Continue(paths, i, module, most_paths);
      module += tables_[i]->Modules();
    }
    for (Path& path : paths) {
      const float* tail = tables_.back()->Tail(path.Values.back());
      for (int i = 0; i < BlurredTable::kTail; ++i) {
        const float place = static_cast<float>(module) + BlurredTable::PlaceOf(i) + path.Offset;
        const float difference = GetDarkness(place) - tail[i];
        path.Error += difference * difference;
      }
    }
    return *std::min_element(paths.begin(), paths.end(), IsBetter<Path>);
  }

  // The root of the mean square.
  float GetMeanError(const Path& path) const {
    const int samples = (guess_.Grid.Modules + 2 * kQuiet) * kPerModule;
    return std::sqrt(path.Error / static_cast<float>(samples));
  }

 private:
  struct Step {
    float Error;
    float Offset;
    const Path* From;
    size_t Value;
  };

  template <typename T>
  static bool IsBetter(const T& a, const T& b) {
    return a.Error < b.Error;
  }

  float GetDarkness(float module) const {
    const std::vector<float>& darkness = profile_.Darkness;
    const float last = static_cast<float>(darkness.size() - 2);
    const float place = std::clamp(guess_.Grid.GetPlace(module), 0.0f, last);
    const size_t i = static_cast<size_t>(place);
    return darkness[i] + (place - static_cast<float>(i)) * (darkness[i + 1] - darkness[i]);
  }

  // The mean square for the best pattern of a table, of some of its samples.
  float MeasureError(const BlurredTable& table, int module, int first, int behind) const {
    float least = std::numeric_limits<float>::max();
    for (size_t value = 0; value < table.Size(); ++value) {
      const float* expected = table.Darkness(value);
      float error = 0;
      for (int i = first; i < behind; ++i) {
        const float difference = GetDarkness(static_cast<float>(module) + BlurredTable::PlaceOf(i)) - expected[i];
        error += difference * difference;
      }
      least = std::min(least, error);
    }
    return least / static_cast<float>(behind - first);
  }

  // The best paths that are longer by a pattern of the table `at`, which begins at a module.
  std::vector<Path> Continue(const std::vector<Path>& paths, size_t at, int module, size_t most_paths) const {
    const BlurredTable& table = *tables_[at];
    const int samples = table.Samples();
    std::vector<float> next(samples);  // what the next pattern begins with
    if (at + 1 < tables_.size() && tables_[at + 1]->BeginsWithBar()) {
      for (int i = 0; i < samples; ++i) {
        next[i] = guess_.Symbology->Edge().Get(BlurredTable::PlaceOf(i) - static_cast<float>(table.Modules()));
      }
    }
    std::vector<Step> steps;
    steps.reserve(paths.size() * table.Size());
    std::vector<float> own(samples);  // what the pattern itself has to explain
    for (const Path& path : paths) {
      for (int i = 0; i < samples; ++i) {
        own[i] = GetDarkness(static_cast<float>(module) + BlurredTable::PlaceOf(i) + path.Offset) - next[i];
      }
      if (at > 0) {
        const float* tail = tables_[at - 1]->Tail(path.Values.back());
        for (int i = 0; i < std::min(samples, BlurredTable::kTail); ++i) own[i] -= tail[i];
      }
      for (size_t value = 0; value < table.Size(); ++value) steps.push_back(Compare(own, table, path, value));
    }

    const size_t count = std::min(most_paths, steps.size());
    std::partial_sort(steps.begin(), steps.begin() + static_cast<ptrdiff_t>(count), steps.end(), IsBetter<Step>);
    std::vector<Path> longer;
    for (size_t i = 0; i < count; ++i) {
      const Step& step = steps[i];
      longer.push_back({step.From->Values + static_cast<char16_t>(step.Value), step.Error, step.Offset});
    }
    return longer;
  }

  static Step Compare(const std::vector<float>& own, const BlurredTable& table, const Path& path, size_t value) {
    const float* __restrict expected = table.Darkness(value);
    const float* __restrict slopes = table.Slopes(value);
    float error = 0;
    float along = 0;
    float steep = 0;
    for (size_t i = 0; i < own.size(); ++i) {
      const float difference = own[i] - expected[i];
      error += difference * difference;
      along += difference * slopes[i];
      steep += slopes[i] * slopes[i];
    }
    // It may fit better a little to the left or right, but the grid is not that wrong: it takes much to move it.
    constexpr float kFirmness = 1.5f;
    constexpr float kFarthest = 0.25f;
    const float shift = std::clamp(along / (steep + kFirmness), -kFarthest, kFarthest);
    return {path.Error + error - shift * along, path.Offset - shift, &path, value};
  }

  const BarProfile& profile_;
  const Guess& guess_;
  std::vector<const BlurredTable*> tables_;
};

// The guesses for which the guards look right, the best first.
std::vector<Guess> FindGuesses(const BarProfile& profile, const SymbologyDefinition& symbology) {
  constexpr float kLeastModule = 0.8f * BarProfile::kPerPixel;
  constexpr float kGreatestModule = 6 * BarProfile::kPerPixel;  // wider ones have edges
  constexpr int kFewestCharacters = 3;
  constexpr int kMostCharacters = 40;
  constexpr float kMostError = 0.06f;
  constexpr size_t kMostGuesses = 6;

  const bool is_any_number = symbology.CharacterCount == 0;
  const int fewest = is_any_number ? kFewestCharacters : symbology.CharacterCount;
  const int most = is_any_number ? kMostCharacters : symbology.CharacterCount;
  const float width = profile.Last - profile.First;
  std::vector<Guess> guesses;
  for (const BlurredSymbology& blurred : BlurSymbology(symbology)) {
    for (int characters = fewest; characters <= most; ++characters) {
      int modules = 0;
      for (const BlurredTable* table : blurred.GetTables(characters)) modules += table->Modules();
      const float module = width / static_cast<float>(modules);
      if (module < kLeastModule || module > kGreatestModule) continue;
      // The outer edges are blurred, too.
      for (float outside : {-0.4f, 0.0f, 0.4f}) {
        const ModuleGrid grid{profile.First - outside * module, width + 2 * outside * module, modules};
        Guess guess{&blurred, characters, grid};
        guess.GuardError = ProfileMatcher(profile, guess).MeasureGuardError();
        if (guess.GuardError < kMostError) guesses.push_back(guess);
      }
    }
  }
  std::stable_sort(guesses.begin(), guesses.end(),
                   [](const Guess& a, const Guess& b) { return a.GuardError < b.GuardError; });
  if (guesses.size() > kMostGuesses) guesses.resize(kMostGuesses);
  return guesses;
}

// Of some guesses the best one, in perspective and with the blur that suits it.
Guess ChooseGuess(const BarProfile& profile, const SymbologyDefinition& symbology, const std::vector<Guess>& guesses) {
  Guess best = guesses[0];
  float least = std::numeric_limits<float>::max();
  auto compare = [&](const Guess& guess) {
    constexpr size_t kFewPaths = 4;
    const ProfileMatcher matcher(profile, guess);
    const float error = matcher.GetMeanError(matcher.Match(kFewPaths));
    if (error >= least) return;
    least = error;
    best = guess;
  };
  for (Guess guess : guesses) {
    for (float slope : {-0.15f, -0.1f, -0.05f, 0.0f, 0.05f, 0.1f, 0.15f}) {
      guess.Grid.Slope = slope;
      compare(guess);
    }
  }
  Guess other = best;
  for (const BlurredSymbology& blurred : BlurSymbology(symbology)) {
    other.Symbology = &blurred;
    compare(other);
  }
  other = best;
  for (float change : {-0.025f, 0.05f}) {
    other.Grid.Slope += change;
    compare(other);
  }
  return best;
}

RowReading ToReading(std::u16string values, const SymbologyDefinition& symbology, int characters) {
  RowReading reading;
  reading.StartValue = values.front();
  reading.StopValue = values.back();
  reading.Values = values.substr(1, values.size() - 2);
  if (symbology.HasHalves()) reading.Values.erase(characters / 2, 1);  // the guard
  reading.StartIndex = 1;
  reading.EndIndex = symbology.Start.ElementCount() + symbology.GapElements() + symbology.CentreGuard.ElementCount() +
                     characters * (symbology.Characters.ElementCount() + symbology.GapElements()) +
                     symbology.Stop.ElementCount();
  return reading;
}

}  // namespace

std::optional<RowReading> ReadBlurredRow(const BarProfile& profile, const SymbologyDefinition& symbology) {
  if (!symbology.HasRightCheck || symbology.Characters.HasNarrowAndWide()) return std::nullopt;
  if (profile.Darkness.size() < 2) return std::nullopt;
  const std::vector<Guess> guesses = FindGuesses(profile, symbology);
  if (guesses.empty()) return std::nullopt;
  const Guess guess = ChooseGuess(profile, symbology, guesses);

  constexpr size_t kManyPaths = 16;
  constexpr float kMostError = 0.09f;  // wrong readings have 0.1 and more, right ones mostly half as much
  const ProfileMatcher matcher(profile, guess);
  Path path = matcher.Match(kManyPaths);
  const float error = matcher.GetMeanError(path);
  if (error > kMostError) return std::nullopt;
  RowReading reading = ToReading(std::move(path.Values), symbology, guess.Characters);
  if (!symbology.HasRightCheck(reading)) return std::nullopt;
  reading.Confidence = 100 * (1 - error);
  return reading;
}

}  // namespace tavix
