#pragma once

#include <string>

namespace tavix {

// What an encoder has made of the data: all that layout and drawing know of it.
struct EncodedSymbol {
  std::string Pattern;            // element characters, see SymbologyRenderer::Encode
  std::u16string Text;            // shown with the bars
  std::string SupplementPattern;  // one character a module; empty without an add-on
  std::u16string SupplementText;
  int LogoModules = 0;  // the longer side of the logo in the middle; 0: none is drawn
};

}  // namespace tavix
