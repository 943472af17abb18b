#pragma once

#include <string>

#include "symbology/code128_patterns.h"

namespace tavix {

// Turns the symbol values of Code 128 into text, one after the other. FNC1, FNC2 and FNC3 stand in the text as kFnc1,
// kFnc2 and kFnc3; FNC4 is applied.
class Code128Decoder {
 public:
  explicit Code128Decoder(CodeSet set) : set_(set) {}

  void Add(int value);
  // The next `count` values are read in another set.
  void ShiftTo(CodeSet set, int count);

  // The set in which the next value will be read.
  CodeSet CurrentSet() const { return shifted_values_ > 0 ? shifted_set_ : set_; }
  const std::u16string& Text() const { return text_; }

 private:
  void AddInSetC(int value);
  void AddInSetAOrB(int value, bool in_set_a);
  void AddFnc4();

  CodeSet set_;
  CodeSet shifted_set_ = CodeSet::A;
  int shifted_values_ = 0;
  bool after_fnc4_ = false;
  bool adds_128_ = false;
  std::u16string text_;
};

}  // namespace tavix
