#pragma once

#include <gtest/gtest.h>

#include <string>

#include "encoders/common/symbology_renderer.h"

namespace tavix {

// A symbology that tells what it shows below the bars.
template <class Symbology>
struct WithShownText : Symbology {
  using Symbology::GetTextWithChecksum;
  using Symbology::Symbology;
};

// The text shown for `text`.
template <class Symbology>
std::u16string ShownText(const std::u16string& text, const GeneratorContext& context = {}) {
  WithShownText<Symbology> symbology(context);
  symbology.Encode(text);
  return symbology.GetTextWithChecksum();
}

// Expects a BarcodeException whose message names the fault.
template <class Symbology>
void ExpectRefused(const std::u16string& text, const std::string& fault) {
  try {
    Symbology(GeneratorContext()).Encode(text);
    ADD_FAILURE() << "not refused: " << fault;
  } catch (const BarcodeException& failure) {
    EXPECT_NE(failure.Message().find(fault), std::string::npos) << failure.Message();
  }
}

}  // namespace tavix
