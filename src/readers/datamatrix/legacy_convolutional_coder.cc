#include "readers/datamatrix/legacy_convolutional_coder.h"

#include <bit>

namespace tavix {
namespace {

// A place in the tree of all inputs.
struct Node {
  LegacyRegisters Registers{};
  int Metric = 0;
  // The inputs that can follow, the likeliest first, and what each adds to the metric.
  std::array<uint8_t, 8> Inputs{};
  std::array<int, 8> Gains{};
  int Next = 0;
};

// `received` are the bits of the step behind the node.
void Open(Node& node, const LegacyCode& code, uint32_t received) {
  const int count = 1 << code.InputBits;
  for (int input = 0; input < count; ++input) {
    LegacyRegisters registers = node.Registers;
    const int wrong = std::popcount(EncodeLegacyStep(code, input, registers) ^ received);
    const int gain = code.OutputBits - wrong * (1 + code.MismatchPenalty);
    int place = input;
    for (; place > 0 && node.Gains[place - 1] < gain; --place) {
      node.Gains[place] = node.Gains[place - 1];
      node.Inputs[place] = node.Inputs[place - 1];
    }
    node.Gains[place] = gain;
    node.Inputs[place] = static_cast<uint8_t>(input);
  }
}

}  // namespace

uint32_t EncodeLegacyStep(const LegacyCode& code, uint32_t input, LegacyRegisters& registers) {
  for (int i = 0; i < code.InputBits; ++i) {
    const uint32_t bit = input >> (code.InputBits - 1 - i) & 1;
    registers[i] = static_cast<uint16_t>(registers[i] >> 1 | bit << (code.RegisterLength - 1));
  }
  uint32_t output = 0;
  for (int o = 0; o < code.OutputBits; ++o) {
    int sum = 0;
    for (int i = 0; i < code.InputBits; ++i) sum += std::popcount<uint16_t>(registers[i] & code.Taps[i][o]);
    output = output << 1 | (sum & 1);
  }
  return output;
}

// Follows the likeliest input as long as the metric stays above a threshold. Where it does not, the search goes back
// and tries others, and lowers the threshold when there are none. With few wrong bits that takes hardly more steps than
// the data have.
std::vector<uint8_t> DecodeLegacyBits(const LegacyCode& code, std::span<const uint8_t> received) {
  constexpr int kMostNodes = 50000;
  const size_t steps = received.size() / code.OutputBits;
  auto get_step = [&](size_t index) {
    uint32_t bits = 0;
    for (uint8_t bit : received.subspan(index * code.OutputBits, code.OutputBits)) bits = bits << 1 | bit;
    return bits;
  };
  std::vector<Node> path(1);
  path.reserve(steps + 1);
  if (steps > 0) Open(path[0], code, get_step(0));
  int threshold = 0;
  for (int opened = 0; path.size() <= steps;) {
    Node& node = path.back();
    const int metric = node.Next < 1 << code.InputBits ? node.Metric + node.Gains[node.Next] : threshold - 1;
    if (metric >= threshold) {
      if (++opened > kMostNodes) return {};
      if (node.Metric < threshold + code.ThresholdStep) {
        threshold += (metric - threshold) / code.ThresholdStep * code.ThresholdStep;
      }
      Node next;
      next.Registers = node.Registers;
      next.Metric = metric;
      EncodeLegacyStep(code, node.Inputs[node.Next], next.Registers);
      if (path.size() < steps) Open(next, code, get_step(path.size()));
      path.push_back(next);
    } else if (path.size() > 1 && path[path.size() - 2].Metric >= threshold) {
      path.pop_back();
      ++path.back().Next;
    } else {
      threshold -= code.ThresholdStep;
      node.Next = 0;
    }
  }

  std::vector<uint8_t> data;
  data.reserve(steps * code.InputBits);
  for (size_t i = 0; i < steps; ++i) {
    const int input = path[i].Inputs[path[i].Next];
    for (int bit = code.InputBits - 1; bit >= 0; --bit) data.push_back(input >> bit & 1);
  }
  return data;
}

}  // namespace tavix
