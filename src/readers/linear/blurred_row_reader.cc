#include "readers/linear/blurred_row_reader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string>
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
  float Modules = 0;
  float Slope = 0;  // by this share the first module is wider than those in the middle

  float GetPlace(float module) const {
    const float share = module / Modules;
    return First + Width * (share + Slope * share * (1 - share));
  }
};

float GetDarkness(const std::vector<float>& darkness, const ModuleGrid& grid, float module) {
  const float last = static_cast<float>(darkness.size() - 2);
  const float place = std::clamp(grid.GetPlace(module), 0.0f, last);
  const size_t i = static_cast<size_t>(place);
  return darkness[i] + (place - static_cast<float>(i)) * (darkness[i + 1] - darkness[i]);
}

// The sum of what `get_value` gives for the samples from `first` to `behind` - 1.
template <typename GetValue>
float SumSamples(int first, int behind, GetValue get_value) {
  constexpr int kLanes = 4;  // sums that don't wait for each other
  std::array<float, kLanes> sums{};
  int i = first;
  for (; i + kLanes <= behind; i += kLanes) {
    for (int lane = 0; lane < kLanes; ++lane) sums[lane] += get_value(i + lane);
  }
  for (; i < behind; ++i) sums[0] += get_value(i);
  return (sums[0] + sums[1]) + (sums[2] + sums[3]);
}

// What a symbol may look like: how many characters it has, how blurred it is, where it lies.
struct Guess {
  const BlurredVariants* Variants;  // of the symbology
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
  int Samples = 0;   // that belong to the patterns
};

class ProfileMatcher {
 public:
  ProfileMatcher(const std::vector<float>& darkness, const Guess& guess)
      : darkness_(darkness), guess_(guess), tables_(guess.Symbology->GetTables(guess.Characters)) {
    SampleRange rest;
    for (size_t i = tables_.size(); i-- > 0;) {
      behind_.push_back(rest);
      rest.Add(*tables_[i]);
    }
    std::reverse(behind_.begin(), behind_.end());
  }

  // The values that look most like the profile, the best first. `most_paths`: how many beginnings are followed at a
  // time. None when all have a greater mean error than `most_error`.
  std::vector<Path> Match(size_t most_paths, float most_error) const {
    const float limit = most_error * most_error * CountComparedSamples();
    std::vector<Path> paths(1);
    for (int i = -kQuiet * kPerModule; i < 0; ++i) {
      const float darkness = GetDarkness(BlurredTable::PlaceOf(i));
      paths[0].Error += darkness * darkness;
    }
    for (size_t i = 0; i < tables_.size() && !paths.empty(); ++i) paths = Continue(paths, i, most_paths, limit);
    for (Path& path : paths) {
      const float* tail = tables_.back()->Tail(path.Values.back());
      for (int i = 0; i < BlurredTable::kTail; ++i) {
        const float difference = GetDarkness(PlaceOf(path, i)) - tail[i];
        path.Error += difference * difference;
      }
    }
    std::erase_if(paths, [&](const Path& path) { return path.Error > limit; });
    std::sort(paths.begin(), paths.end(), IsBetter<Path>);
    return paths;
  }

  // The root of the mean square.
  float GetMeanError(const Path& path) const { return std::sqrt(path.Error / CountComparedSamples()); }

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

  // With those of the paper on either side.
  float CountComparedSamples() const { return static_cast<float>(CountSamples() + 2 * kQuiet * kPerModule); }
  int CountSamples() const { return static_cast<int>(guess_.Grid.Modules * kPerModule); }

  // Where a sample of the pattern behind a path lies, in modules.
  static float PlaceOf(const Path& path, int sample) {
    return BlurredTable::PlaceOf(path.Samples + sample) + path.Offset;
  }

  float GetDarkness(float module) const { return tavix::GetDarkness(darkness_, guess_.Grid, module); }

  // The best paths that are longer by a pattern of the table `at`, without those whose error is beyond a limit.
  std::vector<Path> Continue(const std::vector<Path>& paths, size_t at, size_t most_paths, float limit) const {
    const BlurredTable& table = *tables_[at];
    std::vector<Step> steps;
    steps.reserve(paths.size() * table.Size());
    std::vector<float> own(table.MostSamples());  // what the pattern itself has to explain
    for (const Path& path : paths) {
      for (size_t i = 0; i < own.size(); ++i) own[i] = GetDarkness(PlaceOf(path, static_cast<int>(i)));
      if (at > 0) {
        const float* tail = tables_[at - 1]->Tail(path.Values.back());
        for (size_t i = 0; i < std::min<size_t>(own.size(), BlurredTable::kTail); ++i) own[i] -= tail[i];
      }
      const int rest = CountSamples() - path.Samples;
      for (size_t value = 0; value < table.Size(); ++value) {
        const int behind = rest - table.Samples(value);
        if (behind < behind_[at].Fewest || behind > behind_[at].Most) continue;
        const Step step = Compare(own, table, path, value);
        if (step.Error <= limit) steps.push_back(step);
      }
    }

    const size_t count = std::min(most_paths, steps.size());
    std::partial_sort(steps.begin(), steps.begin() + static_cast<ptrdiff_t>(count), steps.end(), IsBetter<Step>);
    std::vector<Path> longer;
    for (size_t i = 0; i < count; ++i) {
      const Step& step = steps[i];
      longer.push_back({step.From->Values + static_cast<char16_t>(step.Value), step.Error, step.Offset,
                        step.From->Samples + table.Samples(step.Value)});
    }
    return longer;
  }

  static Step Compare(const std::vector<float>& own, const BlurredTable& table, const Path& path, size_t value) {
    const float* __restrict expected = table.Darkness(value);
    const float* __restrict slopes = table.Slopes(value);
    const int samples = table.Samples(value);
    const float error = SumSamples(0, samples, [&](int i) { return (own[i] - expected[i]) * (own[i] - expected[i]); });
    const float along = SumSamples(0, samples, [&](int i) { return (own[i] - expected[i]) * slopes[i]; });
    // It may fit better a little to the left or right, but the grid is not that wrong: it takes much to move it.
    constexpr float kFirmness = 1.5f;   // a blurred pattern tells places less surely: it hardly moves anything
    constexpr float kFarthest = 0.25f;  // modules
    const float shift = std::clamp(along / (table.Steepness(value) + kFirmness), -kFarthest, kFarthest);
    return {path.Error + error - shift * along, path.Offset - shift, &path, value};
  }

  const std::vector<float>& darkness_;
  const Guess& guess_;
  std::vector<const BlurredTable*> tables_;
  std::vector<SampleRange> behind_;  // of the patterns behind each table
};

// The part of a profile where a guard lies, to be compared with its patterns at all blurs.
class GuardSamples {
 public:
  // Of a guard that begins at sample `start` of the symbol, the samples from `first` to `behind`.
  GuardSamples(const std::vector<float>& darkness, const ModuleGrid& grid, int start, int first, int behind)
      : first_(first), behind_(std::min<int>(behind, kMostSamples)) {
    for (int i = first_; i < behind_; ++i) own_[i] = GetDarkness(darkness, grid, BlurredTable::PlaceOf(start + i));
  }

  // The mean square for the pattern that fits best.
  float MeasureError(const BlurredTable& table) const {
    float least = std::numeric_limits<float>::max();
    for (size_t value = 0; value < table.Size(); ++value) {
      const float* expected = table.Darkness(value);
      least = std::min(
          least, SumSamples(first_, behind_, [&](int i) { return (own_[i] - expected[i]) * (own_[i] - expected[i]); }));
    }
    return least / static_cast<float>(behind_ - first_);
  }

 private:
  static constexpr size_t kMostSamples = 64;  // more than the longest guards have

  int first_;
  int behind_;
  std::array<float, kMostSamples> own_;
};

// Finds the blur at which the guards of a symbology, which are the same in all symbols, are most like the profile, and
// keeps it in `best` when they are more so than before.
void CompareGuards(const std::vector<float>& darkness, const ModuleGrid& grid, Guess& best) {
  // Between the guards stand characters that are not known yet.
  constexpr int kUnknown = 2 * BlurredTable::kDelay * kPerModule;
  const BlurredSymbology& any = best.Variants->front();  // patterns are as long at all blurs
  const int samples = any.Stop().FewestSamples();
  const int stop_start = static_cast<int>(grid.Modules * kPerModule) - samples;
  const GuardSamples start(darkness, grid, 0, 0, any.Start().FewestSamples());
  std::optional<GuardSamples> stop;
  for (const BlurredSymbology& blurred : *best.Variants) {
    const float start_error = start.MeasureError(blurred.Start());
    if (start_error >= best.GuardError) continue;
    if (!stop) stop.emplace(darkness, grid, stop_start, kUnknown, samples + kUnknown);
    const float error = start_error + stop->MeasureError(blurred.Stop());
    if (error >= best.GuardError) continue;
    best.Symbology = &blurred;
    best.Grid = grid;
    best.GuardError = error;
  }
}

// How long a symbol may be, and how many characters it has then.
struct SymbolLength {
  int Samples;
  int Characters;

  auto operator<=>(const SymbolLength&) const = default;
};

// The lengths from `shortest` to `longest` samples, in order.
std::vector<SymbolLength> FindLengths(const BlurredSymbology& blurred, int fewest, int most, float shortest,
                                      float longest) {
  // By so many samples a wide element is longer than a narrow one.
  const int step = std::max(static_cast<int>((blurred.Wide() - 1) * kPerModule), 1);
  std::vector<SymbolLength> lengths;
  for (int characters = fewest; characters <= most; ++characters) {
    const SampleRange range = blurred.GetLength(characters);
    for (int samples = range.Fewest; samples <= range.Most; samples += step) {
      const float length = static_cast<float>(samples);
      if (length >= shortest && length <= longest) lengths.push_back({samples, characters});
    }
  }
  std::sort(lengths.begin(), lengths.end());
  return lengths;
}

// The guesses for which the guards look right, the best first.
std::vector<Guess> FindGuesses(const BarProfile& profile, const SymbologyDefinition& symbology) {
  constexpr float kLeastModule = 0.8f * BarProfile::kPerPixel;
  constexpr float kGreatestModule = 6 * BarProfile::kPerPixel;  // wider ones have edges
  constexpr int kFewestCharacters = 3;                          // of types with a check
  constexpr int kFewestElements = 48;  // of characters without a check: torn symbols leave short texts
  constexpr int kMostCharacters = 40;  // each length takes its time
  constexpr float kMostError = 0.06f;  // of both guards, as the sum of their mean squares
  constexpr size_t kMostGuesses = 6;   // are compared with the whole profile, which takes long

  const bool is_any_number = symbology.CharacterCount == 0;
  const int elements = symbology.Characters.ElementCount() + symbology.GapElements();
  const int least = symbology.Characters.HasNarrowAndWide() ? kFewestElements / elements : kFewestCharacters;
  const int fewest = is_any_number ? least : symbology.CharacterCount;
  const int most = is_any_number ? kMostCharacters : symbology.CharacterCount;
  const float width = profile.Last - profile.First;
  std::vector<Guess> guesses;
  for (const BlurredVariants& variants : BlurSymbology(symbology)) {
    Guess best;
    int compared = 0;  // the length in samples that `best` is of
    for (const auto& [samples, characters] : FindLengths(
             variants.front(), fewest, most, kPerModule * width / kGreatestModule, kPerModule * width / kLeastModule)) {
      if (samples != compared) {
        compared = samples;
        best = {&variants, nullptr, 0, {}, kMostError};
        const float modules = static_cast<float>(samples) / kPerModule;
        const float module = width / modules;
        // The outer edges are blurred, too.
        for (float outside : {-0.4f, 0.0f, 0.4f}) {
          CompareGuards(profile.Darkness, {profile.First - outside * module, width + 2 * outside * module, modules},
                        best);
        }
      }
      if (!best.Symbology) continue;
      best.Characters = characters;
      guesses.push_back(best);
    }
  }
  std::stable_sort(guesses.begin(), guesses.end(),
                   [](const Guess& a, const Guess& b) { return a.GuardError < b.GuardError; });
  if (guesses.size() > kMostGuesses) guesses.resize(kMostGuesses);
  return guesses;
}

// Of some guesses the best one, in perspective and with the blur that suits it. Nothing when none suits.
std::optional<Guess> ChooseGuess(const BarProfile& profile, const std::vector<Guess>& guesses) {
  std::optional<Guess> best;
  float least = 0.12f;  // more than the exact blur and perspective could mend
  auto compare = [&](const Guess& guess) {
    constexpr size_t kFewPaths = 4;  // tell guesses apart, but not yet the texts
    const ProfileMatcher matcher(profile.Darkness, guess);
    const std::vector<Path> paths = matcher.Match(kFewPaths, least);
    if (paths.empty()) return;
    least = matcher.GetMeanError(paths[0]);
    best = guess;
  };
  for (Guess guess : guesses) {
    for (float slope : {-0.15f, -0.1f, -0.05f, 0.0f, 0.05f, 0.1f, 0.15f}) {
      guess.Grid.Slope = slope;
      compare(guess);
    }
  }
  if (!best) return std::nullopt;
  Guess other = *best;
  for (const BlurredSymbology& blurred : *best->Variants) {
    other.Symbology = &blurred;
    compare(other);
  }
  other = *best;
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

// Whether a profile can hold nothing else than the best of some paths, so that no check character is needed: the next
// best text fits clearly worse, and each band of the bars alone holds the same.
bool IsUnmistakable(const BarProfile& profile, const Guess& guess, const std::vector<Path>& paths) {
  constexpr float kLeastLead = 0.3f;  // in the sum of squares: a sample that is wrong by half makes 0.25
  constexpr size_t kSomePaths = 8;
  constexpr float kMostErrorOfBand = 0.1f;  // a third of the rows has more noise than all
  if (paths.size() > 1 && paths[1].Error - paths[0].Error < kLeastLead) return false;
  return !profile.Bands.empty() &&
         std::all_of(profile.Bands.begin(), profile.Bands.end(), [&](const std::vector<float>& band) {
           const std::vector<Path> own = ProfileMatcher(band, guess).Match(kSomePaths, kMostErrorOfBand);
           return !own.empty() && own[0].Values == paths[0].Values;
         });
}

}  // namespace

std::optional<RowReading> ReadBlurredRow(const BarProfile& profile, const SymbologyDefinition& symbology) {
  const bool has_two_widths = symbology.Characters.HasNarrowAndWide();
  if (profile.Darkness.size() < 2 || (!symbology.HasRightCheck && !has_two_widths)) return std::nullopt;
  const std::optional<Guess> guess = ChooseGuess(profile, FindGuesses(profile, symbology));
  if (!guess) return std::nullopt;

  // Mean errors. Wrong readings have 0.1 and more, right ones mostly half as much.
  constexpr float kMostError = 0.09f;
  constexpr float kMostErrorOfTwoWidths = 0.07f;
  constexpr float kMostErrorOfNextBest = 0.12f;
  constexpr size_t kManyPaths = 16;
  const ProfileMatcher matcher(profile.Darkness, *guess);
  const std::vector<Path> paths = matcher.Match(kManyPaths, kMostErrorOfNextBest);
  if (paths.empty()) return std::nullopt;
  const float error = matcher.GetMeanError(paths[0]);
  if (error > (has_two_widths ? kMostErrorOfTwoWidths : kMostError)) return std::nullopt;
  if (has_two_widths && !IsUnmistakable(profile, *guess, paths)) return std::nullopt;
  RowReading reading = ToReading(paths[0].Values, symbology, guess->Characters);
  if (symbology.HasRightCheck && !symbology.HasRightCheck(reading)) return std::nullopt;
  reading.Confidence = 100 * (1 - error);
  reading.IsUnmistakable = has_two_widths;
  return reading;
}

}  // namespace tavix
