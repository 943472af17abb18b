#include <utility>

#include "values/regex_matcher.h"

namespace tavix {
namespace {

using Operation = RegexOperation;

// All ways through the program that are open at one place of the text, the preferred ones first. Of those that have
// come to the same step only the first counts, so that there are never more ways than steps.
class Ways {
 public:
  explicit Ways(const RegexProgram& program)
      : group_count_(static_cast<size_t>(program.GroupCount)),
        step_count_(program.Steps.size()),
        seen_(step_count_ << program.RoundDepth) {}

  size_t Count() const { return steps_.size(); }
  int32_t StepAt(size_t way) const { return steps_[way]; }
  const RegexCapture* GroupsAt(size_t way) const { return &groups_[way * group_count_]; }

  // False when another way has been there in the same state.
  bool Enter(int32_t step, uint32_t state) {
    return std::exchange(seen_[state * step_count_ + static_cast<size_t>(step)], time_) != time_;
  }

  void Add(int32_t step, const std::vector<RegexCapture>& groups) {
    steps_.push_back(step);
    groups_.insert(groups_.end(), groups.begin(), groups.end());
  }

  void Clear() {
    ++time_;
    steps_.clear();
    groups_.clear();
  }

 private:
  size_t group_count_;
  size_t step_count_;
  int64_t time_ = 1;
  std::vector<int64_t> seen_;
  std::vector<int32_t> steps_;
  std::vector<RegexCapture> groups_;
};

class LinearMatcher : public RegexMatcher {
 public:
  LinearMatcher(const RegexProgram& program, const RegexText& text, RegexTimer& timer)
      : program_(program),
        text_(text),
        timer_(timer),
        groups_(static_cast<size_t>(program.GroupCount)),
        ways_(program),
        next_ways_(program) {}

  bool Find(int32_t first, int32_t search_start) override {
    search_start_ = search_start;
    bool has_found = false;
    int32_t next_start = text_.NextStart(first, first);
    ways_.Clear();
    for (int32_t position = first;;) {
      if (ways_.Count() == 0) {
        if (has_found || next_start < 0) return has_found;
        timer_.Work(next_start - position);
        ways_.Clear();
        position = next_start;
      }
      if (!has_found && position == next_start) {
        groups_.assign(groups_.size(), {});
        groups_[0].Start = position;
        Follow(0, position, ways_);
      }
      has_found |= Advance(position);
      if (text_.AtEnd(position, false)) return has_found;
      text_.Read(position, false);
      if (next_start >= 0 && next_start < position) next_start = text_.NextStart(position, first);
      std::swap(ways_, next_ways_);
    }
  }

 private:
  // Takes all ways past the next character. True when a match ends here, and only better ways are left.
  bool Advance(int32_t position) {
    next_ways_.Clear();
    for (size_t way = 0; way < ways_.Count(); ++way) {
      const int32_t step = ways_.StepAt(way);
      const RegexCapture* groups = ways_.GroupsAt(way);
      timer_.Work(1);
      if (program_.Steps[static_cast<size_t>(step)].Operation == Operation::Match) {
        Groups.assign(groups, groups + groups_.size());
        Groups[0].End = position;
        return true;
      }
      int32_t next = position;
      if (text_.Accept(program_.Steps[static_cast<size_t>(step)], next)) {
        groups_.assign(groups, groups + groups_.size());
        Follow(step + 1, next, next_ways_);
      }
    }
    return false;
  }

  // Follows the program to all steps that need another character, or end the match.
  void Follow(int32_t first_step, int32_t position, Ways& ways) {
    timer_.Work(program_.GroupCount);
    tasks_.push_back({first_step, 0, {}});
    while (!tasks_.empty()) {
      const Task task = tasks_.back();
      tasks_.pop_back();
      if (task.Step < 0) {
        groups_[static_cast<size_t>(~task.Step)] = task.Capture;
        continue;
      }
      timer_.Work(1);
      const RegexStep& step = program_.Steps[static_cast<size_t>(task.Step)];
      const int32_t next = task.Step + 1;
      const uint32_t empty_rounds = task.EmptyRounds;
      const bool needs_text = step.Operation <= Operation::Set;  // and with it no round is empty any more
      if (!ways.Enter(task.Step, needs_text ? 0 : empty_rounds)) continue;
      switch (step.Operation) {
        case Operation::Jump:
          tasks_.push_back({step.Target, empty_rounds, {}});
          break;
        case Operation::Split:
          tasks_.push_back({step.PrefersTarget ? next : step.Target, empty_rounds, {}});
          tasks_.push_back({step.PrefersTarget ? step.Target : next, empty_rounds, {}});
          break;
        case Operation::RoundStart:
          tasks_.push_back({next, empty_rounds | 1u << step.Register, {}});
          break;
        case Operation::RoundEnd: {
          const uint32_t round = 1u << step.Register;
          tasks_.push_back({empty_rounds & round ? step.Target : next, empty_rounds & ~round, {}});
          break;
        }
        case Operation::Anchor:
          if (text_.IsAt(step, position, search_start_)) tasks_.push_back({next, empty_rounds, {}});
          break;
        case Operation::CaptureStart:
        case Operation::CaptureEnd: {
          RegexCapture& capture = groups_[static_cast<size_t>(step.Value)];
          tasks_.push_back({~step.Value, 0, capture});  // for the ways that are followed afterwards
          (step.Operation == Operation::CaptureStart ? capture.Start : capture.End) = position;
          tasks_.push_back({next, empty_rounds, {}});
          break;
        }
        default:
          timer_.Work(program_.GroupCount);
          ways.Add(task.Step, groups_);
      }
    }
  }

  // A step to follow, or with ~group as its number the capture that a group gets back.
  struct Task {
    int32_t Step;
    uint32_t EmptyRounds;  // a bit for each round around the step that has matched nothing yet
    RegexCapture Capture;
  };

  const RegexProgram& program_;
  const RegexText& text_;
  RegexTimer& timer_;
  int32_t search_start_ = 0;
  std::vector<RegexCapture> groups_;  // of the way that is followed
  std::vector<Task> tasks_;
  Ways ways_, next_ways_;
};

}  // namespace

std::unique_ptr<RegexMatcher> MakeLinearMatcher(const RegexProgram& program, const RegexText& text, RegexTimer& timer) {
  return std::make_unique<LinearMatcher>(program, text, timer);
}

}  // namespace tavix
