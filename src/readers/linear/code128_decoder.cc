#include "readers/linear/code128_decoder.h"

#include <utility>

#include "base/function_characters.h"
#include "readers/common/scan_context.h"
#include "symbology/code128_patterns.h"

namespace tavix {

void Code128Decoder::Add(int value) {
  const CodeSet set = CurrentSet();
  if (shifted_values_ > 0) --shifted_values_;
  if (value == kCode128Fnc1) {
    text_ += kFnc1;
  } else if (set == CodeSet::C) {
    AddInSetC(value);
  } else {
    AddInSetAOrB(value, set == CodeSet::A);
  }
}

void Code128Decoder::ShiftTo(CodeSet set, int count) {
  shifted_set_ = set;
  shifted_values_ = count;
}

void Code128Decoder::AddInSetC(int value) {
  if (value == kCode128ToSetB) {
    set_ = CodeSet::B;
  } else if (value == kCode128ToSetA) {
    set_ = CodeSet::A;
  } else {
    text_ += static_cast<char16_t>(u'0' + value / 10);
    text_ += static_cast<char16_t>(u'0' + value % 10);
  }
}

void Code128Decoder::AddInSetAOrB(int value, bool in_set_a) {
  switch (value) {
    case kCode128Fnc3:
      text_ += kFnc3;
      break;
    case kCode128Fnc2:
      text_ += kFnc2;
      break;
    case kCode128Shift:
      ShiftTo(in_set_a ? CodeSet::B : CodeSet::A, 1);
      break;
    case kCode128ToSetC:
      set_ = CodeSet::C;
      break;
    case kCode128ToSetB:
    case kCode128ToSetA:
      if (in_set_a == (value == kCode128ToSetA)) {
        AddFnc4();
      } else {
        set_ = in_set_a ? CodeSet::B : CodeSet::A;
      }
      break;
    default: {
      char16_t character = in_set_a ? Code128CharacterInSetA(value) : Code128CharacterInSetB(value);
      const bool is_high = adds_128_ != std::exchange(after_fnc4_, false);
      text_ += static_cast<char16_t>(character + (is_high ? 128 : 0));
    }
  }
}

// One FNC4 counts for the next character, two in a row for all that follow.
void Code128Decoder::AddFnc4() {
  if (after_fnc4_) adds_128_ = !adds_128_;
  after_fnc4_ = !after_fnc4_;
}

std::u16string WithoutFunctionCharacters(const ScanContext& context, std::u16string_view text) {
  std::u16string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == kFnc1) {
      if (i > 0 && !context.GetOmitFnc1()) plain += kGroupSeparator;
    } else if (text[i] != kFnc2 && text[i] != kFnc3) {
      plain += text[i];
    }
  }
  return plain;
}

}  // namespace tavix
