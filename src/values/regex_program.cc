#include "values/regex_program.h"

#include <algorithm>

#include "base/exception.h"
#include "values/regex_start.h"

namespace tavix {
namespace {

using Kind = RegexNodeKind;
using Operation = RegexOperation;

// The linear matcher looks at every step for every character, and keeps all groups for each.
constexpr size_t kMaxLinearSteps = 20'000;
constexpr size_t kMaxLinearGroups = 4'000'000;  // times steps
constexpr int32_t kMaxRoundDepth = 5;

bool CanBeEmpty(const RegexNode& node) {
  auto can_be_empty = [](const RegexNode& child) { return CanBeEmpty(child); };
  switch (node.Kind) {
    case Kind::Character:
    case Kind::Set:
      return false;
    case Kind::Sequence:
      return std::all_of(node.Children.begin(), node.Children.end(), can_be_empty);
    case Kind::Alternatives:
      return std::any_of(node.Children.begin(), node.Children.end(), can_be_empty);
    case Kind::Loop:
      return node.Value == 0 || CanBeEmpty(node.Children[0]);
    case Kind::Capture:
    case Kind::Atomic:
      return CanBeEmpty(node.Children[0]);
    default:
      return true;
  }
}

class Compiler {
 public:
  Compiler(bool is_linear, int32_t group_count)
      : max_steps_(is_linear ? std::min(kMaxLinearSteps, kMaxLinearGroups / static_cast<size_t>(group_count))
                             : SIZE_MAX),
        is_linear_(is_linear) {}

  void Emit(const RegexNode& node) {
    switch (node.Kind) {
      case Kind::Character:
        Add(Operation::Character, node);
        break;
      case Kind::Set:
        Add(Operation::Set, node);
        break;
      case Kind::Anchor:
        Add(Operation::Anchor, node);
        break;
      case Kind::BackReference:
        TestBacktracking("a back reference");
        Add(Operation::BackReference, node);
        break;
      case Kind::Sequence:
        if (node.RightToLeft) {
          std::for_each(node.Children.rbegin(), node.Children.rend(), [&](const RegexNode& child) { Emit(child); });
        } else {
          for (const RegexNode& child : node.Children) Emit(child);
        }
        break;
      case Kind::Alternatives:
        EmitAlternatives(node);
        break;
      case Kind::Capture:
        EmitCapture(node);
        break;
      case Kind::Loop:
        EmitLoop(node);
        break;
      case Kind::Look:
        TestBacktracking("a look ahead or behind");
        EmitLook(node);
        break;
      case Kind::Atomic:
        TestBacktracking("an atomic group");
        EmitKept(node.Children[0], Operation::AtomicEnd);
        break;
      case Kind::GroupCondition:
      case Kind::TextCondition:
        TestBacktracking("a condition");
        EmitCondition(node);
        break;
    }
  }

  void Finish(RegexProgram& program) {
    Add(Operation::Match);
    program.Steps = std::move(steps_);
    program.RegisterCount = register_count_;
    program.RoundDepth = max_round_depth_;
  }

 private:
  size_t Add(Operation operation, const RegexNode& node = {}) {
    if (steps_.size() >= max_steps_) {
      throw ArgumentException("The pattern is too large to be matched without backtracking.");
    }
    steps_.push_back({operation, node.IgnoreCase, node.RightToLeft, false, node.Value, node.Limit, 0, 0});
    return steps_.size() - 1;
  }

  size_t AddSplit(bool prefers_target, size_t target = 0) {
    const size_t split = Add(Operation::Split);
    steps_[split].PrefersTarget = prefers_target;
    steps_[split].Target = static_cast<int32_t>(target);
    return split;
  }

  size_t AddWithRegister(Operation operation, const RegexNode& node, int32_t state) {
    const size_t step = Add(operation, node);
    steps_[step].Register = state;
    return step;
  }

  void LeadHere(size_t step) { steps_[step].Target = static_cast<int32_t>(steps_.size()); }

  void TestBacktracking(const char* what) const {
    if (is_linear_) {
      throw ArgumentException(std::string("The pattern holds ") + what + ", which needs a matcher with backtracking.");
    }
  }

  void EmitAlternatives(const RegexNode& node) {
    std::vector<size_t> jumps;
    for (const RegexNode& alternative : node.Children) {
      const bool is_last = &alternative == &node.Children.back();
      const size_t split = is_last ? 0 : AddSplit(false);
      Emit(alternative);
      if (is_last) break;
      jumps.push_back(Add(Operation::Jump));
      LeadHere(split);
    }
    for (size_t jump : jumps) LeadHere(jump);
  }

  void EmitCapture(const RegexNode& node) {
    if (node.Limit != RegexGroups::kNone) TestBacktracking("a group that takes a capture away");
    const int32_t state = register_count_++;
    AddWithRegister(Operation::CaptureStart, node, state);
    Emit(node.Children[0]);
    AddWithRegister(Operation::CaptureEnd, node, state);
  }

  // ---- Loops.

  void EmitLoop(const RegexNode& loop) {
    const RegexNode* body = &loop.Children[0];
    while (body->Kind == Kind::Sequence && body->Children.size() == 1) body = &body->Children[0];
    const bool is_unlimited = loop.Limit == RegexNode::kUnlimited;
    if (is_linear_) {
      EmitCopies(loop, *body);
    } else if (body->Kind == Kind::Character || body->Kind == Kind::Set) {
      steps_[Add(Operation::Repeat, loop)].PrefersTarget = loop.IsLazy;
      Emit(*body);
    } else if (loop.Limit == 1) {
      EmitOptional(loop, [&] { Emit(*body); });
    } else if (is_unlimited && loop.Value <= 1 && !CanBeEmpty(*body)) {
      EmitUnlimited(loop, [&] { Emit(*body); });
    } else {
      EmitCountedLoop(loop, *body);
    }
  }

  template <class EmitBody>
  void EmitOptional(const RegexNode& loop, EmitBody emit_body) {
    const size_t split = loop.Value == 0 ? AddSplit(loop.IsLazy) : 0;
    emit_body();
    if (loop.Value == 0) LeadHere(split);
  }

  // One round, then a choice between another one and what follows.
  template <class EmitBody>
  void EmitUnlimited(const RegexNode& loop, EmitBody emit_body) {
    EmitOptional(loop, [&] {
      const size_t start = steps_.size();
      emit_body();
      AddSplit(!loop.IsLazy, start);
    });
  }

  void EmitCountedLoop(const RegexNode& loop, const RegexNode& body) {
    const int32_t state = register_count_++;
    AddWithRegister(Operation::LoopStart, loop, state);
    const size_t start = AddWithRegister(Operation::Loop, loop, state);
    steps_[start].PrefersTarget = loop.IsLazy;
    AddWithRegister(Operation::LoopRound, loop, state);
    Emit(body);
    steps_[Add(Operation::Jump)].Target = static_cast<int32_t>(start);
    LeadHere(start);
  }

  // The linear matcher can't count: every round that is counted stands there once.
  void EmitCopies(const RegexNode& loop, const RegexNode& body) {
    const bool is_unlimited = loop.Limit == RegexNode::kUnlimited;
    const bool ends_when_empty = loop.Limit > 1 && CanBeEmpty(body);
    std::vector<size_t> exits;
    auto emit_round = [&] {
      if (!ends_when_empty) return Emit(body);
      if (round_depth_ == kMaxRoundDepth) {
        throw ArgumentException("Repetitions of what may match nothing are nested too deeply for this matcher.");
      }
      AddWithRegister(Operation::RoundStart, loop, round_depth_++);
      max_round_depth_ = std::max(max_round_depth_, round_depth_);
      Emit(body);
      exits.push_back(AddWithRegister(Operation::RoundEnd, loop, --round_depth_));
    };
    for (int32_t i = 1; i < loop.Value; ++i) Emit(body);
    if (is_unlimited) {
      EmitUnlimited(loop, emit_round);
    } else {
      if (loop.Value > 0) emit_round();
      for (int32_t i = loop.Value; i < loop.Limit; ++i) {
        exits.push_back(AddSplit(loop.IsLazy));
        emit_round();
      }
    }
    for (size_t exit : exits) LeadHere(exit);
  }

  // ---- What looks around, and what is final once it has matched.

  void EmitKept(const RegexNode& body, Operation end) {
    const int32_t state = register_count_++;
    AddWithRegister(Operation::LookStart, {}, state);
    Emit(body);
    AddWithRegister(end, {}, state);
  }

  void EmitLook(const RegexNode& look) {
    if (!look.IsNegative) return EmitKept(look.Children[0], Operation::LookEnd);
    const int32_t state = register_count_++;
    AddWithRegister(Operation::LookStart, {}, state);
    const size_t split = AddSplit(false);
    Emit(look.Children[0]);
    AddWithRegister(Operation::LookFailure, {}, state);
    LeadHere(split);
  }

  void EmitCondition(const RegexNode& condition) {
    size_t choice;
    const bool tests_group = condition.Kind == Kind::GroupCondition;
    if (tests_group) {
      choice = Add(Operation::GroupCondition, condition);
    } else {
      const int32_t state = register_count_++;
      AddWithRegister(Operation::LookStart, {}, state);
      choice = AddSplit(false);  // no longer open once the text is found
      Emit(condition.Children[0]);
      AddWithRegister(Operation::LookEnd, {}, state);
    }
    Emit(condition.Children[tests_group ? 0 : 1]);
    const size_t jump = Add(Operation::Jump);
    LeadHere(choice);
    Emit(condition.Children.back());
    LeadHere(jump);
  }

  size_t max_steps_;
  bool is_linear_;
  std::vector<RegexStep> steps_;
  int32_t register_count_ = 0;
  int32_t round_depth_ = 0;
  int32_t max_round_depth_ = 0;
};

}  // namespace

RegexProgram CompileRegex(RegexPattern pattern, bool is_linear, const TextInfo& culture) {
  RegexProgram program;
  program.Start = FindRegexStart(pattern, culture);
  program.RightToLeft = pattern.Root.RightToLeft;
  program.GroupCount = pattern.Groups.Count();
  Compiler compiler(is_linear, program.GroupCount);
  compiler.Emit(pattern.Root);
  compiler.Finish(program);
  program.Sets = std::move(pattern.Sets);
  return program;
}

}  // namespace tavix
