#include <algorithm>
#include <array>
#include <cstdlib>

#include "base/exception.h"
#include "values/regex_matcher.h"

namespace tavix {
namespace {

using Operation = RegexOperation;

// A search that needs more room than this fails: 256 MB.
constexpr size_t kMaxRecords = size_t{1} << 24;

class BacktrackingMatcher : public RegexMatcher {
 public:
  BacktrackingMatcher(const RegexProgram& program, const RegexText& text, RegexTimer& timer)
      : program_(program),
        text_(text),
        timer_(timer),
        registers_(static_cast<size_t>(program.RegisterCount)),
        captures_(static_cast<size_t>(program.GroupCount)) {}

  bool Find(int32_t position, int32_t search_start) override {
    search_start_ = search_start;
    for (int32_t start = position;;) {
      const int32_t next = text_.NextStart(start, position);
      timer_.Work(1 + std::abs((next < 0 ? text_.Length() : next) - start));
      if (next < 0) return false;
      int32_t end = next;
      if (Matches(end)) {
        TakeGroups({std::min(next, end), std::max(next, end)});
        return true;
      }
      start = next;
      if (text_.AtEnd(start, program_.RightToLeft)) return false;
      text_.Read(start, program_.RightToLeft);
    }
  }

 private:
  // How to come back: to another choice, or to the state before a step. They lie on a stack of our own, because their
  // number grows with the text.
  enum class Way : int32_t {
    // Choices.
    Step,   // Index: where to go on, A: the place in the text
    Fewer,  // Index: a greedy Repeat, A: where its least count ends, B: where it stands
    More,   // Index: a lazy Repeat, A: where it stands, B: how many characters it may still take
    // State.
    Register,        // Index: the register, A, B: what it held
    AddedCapture,    // Index: the group
    RemovedCapture,  // Index: the group, A, B: what it held
  };
  struct Record {
    Way Kind;
    int32_t Index, A, B;
  };

  static bool IsChoice(const Record& record) { return record.Kind <= Way::More; }

  void Push(Way kind, int32_t index, int32_t a = 0, int32_t b = 0) {
    if (stack_.size() >= kMaxRecords) {
      throw Exception("The search was given up: the pattern leaves too many choices open in this text.");
    }
    stack_.push_back({kind, index, a, b});
  }

  void SetRegister(int32_t index, int32_t a, int32_t b) {
    std::array<int32_t, 2>& state = registers_[static_cast<size_t>(index)];
    Push(Way::Register, index, state[0], state[1]);
    state = {a, b};
  }

  std::vector<RegexCapture>& CapturesOf(int32_t group) { return captures_[static_cast<size_t>(group)]; }

  bool Matches(int32_t& position) {
    int32_t next = 0;
    for (;;) {
      timer_.Work(1);
      const RegexStep& step = program_.Steps[static_cast<size_t>(next)];
      if (step.Operation == Operation::Match) return true;
      if (!Run(step, next, position) && !GoBack(next, position)) return false;
    }
  }

  // Does one step, and sets the next one. False when the text does not match.
  bool Run(const RegexStep& step, int32_t& next, int32_t& position) {
    const int32_t current = next++;
    switch (step.Operation) {
      case Operation::Character:
      case Operation::Set:
        return text_.Accept(step, position);
      case Operation::Anchor:
        return text_.IsAt(step, position, search_start_);
      case Operation::Jump:
        next = step.Target;
        return true;
      case Operation::Split:
        Push(Way::Step, step.PrefersTarget ? next : step.Target, position);
        if (step.PrefersTarget) next = step.Target;
        return true;
      case Operation::Repeat:
        ++next;
        return Repeat(step, current, position);
      case Operation::LoopStart:
        SetRegister(step.Register, 0, -1);
        return true;
      case Operation::Loop:
        return EnterLoop(step, next, position);
      case Operation::LoopRound:
        SetRegister(step.Register, registers_[static_cast<size_t>(step.Register)][0] + 1, position);
        return true;
      case Operation::CaptureStart:
        SetRegister(step.Register, position, 0);
        return true;
      case Operation::CaptureEnd:
        return Capture(step, position);
      case Operation::LookStart:
        SetRegister(step.Register, position, static_cast<int32_t>(stack_.size()) + 1);
        return true;
      case Operation::LookEnd:
        position = registers_[static_cast<size_t>(step.Register)][0];
        [[fallthrough]];
      case Operation::AtomicEnd:
        DropChoices(static_cast<size_t>(registers_[static_cast<size_t>(step.Register)][1]));
        return true;
      case Operation::LookFailure:
        // What was done since has to be undone, but none of its choices is to be tried.
        DropChoices(static_cast<size_t>(registers_[static_cast<size_t>(step.Register)][1]));
        return false;
      case Operation::GroupCondition:
        if (CapturesOf(step.Value).empty()) next = step.Target;
        return true;
      case Operation::BackReference: {
        const std::vector<RegexCapture>& captures = CapturesOf(step.Value);
        if (captures.empty()) return step.Limit != 0;
        timer_.Work(captures.back().End - captures.back().Start);
        return text_.AcceptAgain(step, captures.back(), position);
      }
      case Operation::Match:
      case Operation::RoundStart:
      case Operation::RoundEnd:
        break;  // never come here
    }
    return false;
  }

  bool Repeat(const RegexStep& repeat, int32_t index, int32_t& position) {
    const RegexStep& one = program_.Steps[static_cast<size_t>(index) + 1];
    const int32_t start = position;
    int32_t count = 0;
    while (count < repeat.Value && text_.Accept(one, position)) ++count;
    if (count < repeat.Value) return false;
    if (repeat.PrefersTarget) {
      if (repeat.Limit > count) Push(Way::More, index, position, repeat.Limit - count);
    } else {
      const int32_t least = position;
      while (count < repeat.Limit && text_.Accept(one, position)) ++count;
      if (position != least) Push(Way::Fewer, index, least, position);
    }
    timer_.Work(std::abs(position - start));
    return true;
  }

  // A round that matched nothing is the last one, once there have been enough.
  bool EnterLoop(const RegexStep& loop, int32_t& next, int32_t position) {
    const auto [rounds, round_start] = registers_[static_cast<size_t>(loop.Register)];
    if (rounds < loop.Value) return true;
    if (rounds >= loop.Limit || round_start == position) {
      next = loop.Target;
      return true;
    }
    Push(Way::Step, loop.PrefersTarget ? next : loop.Target, position);
    if (loop.PrefersTarget) next = loop.Target;
    return true;
  }

  bool Capture(const RegexStep& step, int32_t position) {
    const int32_t start = registers_[static_cast<size_t>(step.Register)][0];
    RegexCapture capture{std::min(start, position), std::max(start, position)};
    if (step.Limit != RegexGroups::kNone) {
      std::vector<RegexCapture>& others = CapturesOf(step.Limit);
      if (others.empty()) return false;
      const RegexCapture other = others.back();
      others.pop_back();
      Push(Way::RemovedCapture, step.Limit, other.Start, other.End);
      // What lies between the two is what the group holds.
      std::array<int32_t, 4> ends{capture.Start, capture.End, other.Start, other.End};
      std::sort(ends.begin(), ends.end());
      capture = {ends[1], ends[2]};
    }
    if (step.Value == RegexGroups::kNone) return true;
    CapturesOf(step.Value).push_back(capture);
    Push(Way::AddedCapture, step.Value);
    return true;
  }

  void DropChoices(size_t from) {
    timer_.Work(static_cast<int64_t>(stack_.size() - from));
    stack_.erase(std::remove_if(stack_.begin() + static_cast<std::ptrdiff_t>(from), stack_.end(), IsChoice),
                 stack_.end());
  }

  // Undoes what was done since the last choice, and takes its next way. False when there is none left; all is then as
  // it was at the start.
  bool GoBack(int32_t& next, int32_t& position) {
    while (!stack_.empty()) {
      const Record record = stack_.back();
      switch (record.Kind) {
        case Way::Step:
          stack_.pop_back();
          next = record.Index;
          position = record.A;
          return true;
        case Way::Fewer:
          if (TakeFewer(stack_.back(), position)) {
            next = record.Index + 2;
            return true;
          }
          break;
        case Way::More:
          if (TakeMore(stack_.back(), position)) {
            next = record.Index + 2;
            return true;
          }
          break;
        case Way::Register:
          registers_[static_cast<size_t>(record.Index)] = {record.A, record.B};
          break;
        case Way::AddedCapture:
          CapturesOf(record.Index).pop_back();
          break;
        case Way::RemovedCapture:
          CapturesOf(record.Index).push_back({record.A, record.B});
          break;
      }
      stack_.pop_back();
    }
    return false;
  }

  // Whether the step behind a Repeat has a chance here. It saves most of the ways back through the whole machine.
  bool MayGoOn(const Record& record, int32_t position) const {
    const RegexStep& behind = program_.Steps[static_cast<size_t>(record.Index) + 2];
    return behind.Operation > Operation::Set || text_.Accept(behind, position);
  }

  bool TakeFewer(Record& record, int32_t& position) {
    const bool right_to_left = program_.Steps[static_cast<size_t>(record.Index) + 1].RightToLeft;
    while (record.B != record.A) {
      timer_.Work(1);
      text_.Read(record.B, !right_to_left);
      // The text may have been entered in the middle of a character.
      record.B = right_to_left ? std::min(record.B, record.A) : std::max(record.B, record.A);
      position = record.B;
      if (MayGoOn(record, position)) return true;
    }
    return false;
  }

  bool TakeMore(Record& record, int32_t& position) {
    const RegexStep& one = program_.Steps[static_cast<size_t>(record.Index) + 1];
    while (record.B > 0 && text_.Accept(one, record.A)) {
      timer_.Work(1);
      --record.B;
      position = record.A;
      if (MayGoOn(record, position)) return true;
    }
    return false;
  }

  void TakeGroups(RegexCapture match) {
    Groups.assign(captures_.size(), {});
    Groups[0] = match;
    for (size_t i = 0; i < captures_.size(); ++i) {
      if (!captures_[i].empty()) Groups[i] = captures_[i].back();
      captures_[i].clear();
    }
    stack_.clear();
  }

  const RegexProgram& program_;
  const RegexText& text_;
  RegexTimer& timer_;
  int32_t search_start_ = 0;
  std::vector<Record> stack_;
  std::vector<std::array<int32_t, 2>> registers_;    // what loops, groups and looks keep while they run
  std::vector<std::vector<RegexCapture>> captures_;  // of each group, the last one counts
};

}  // namespace

std::unique_ptr<RegexMatcher> MakeBacktrackingMatcher(const RegexProgram& program, const RegexText& text,
                                                      RegexTimer& timer) {
  return std::make_unique<BacktrackingMatcher>(program, text, timer);
}

}  // namespace tavix
