#pragma once

#include <span>
#include <string>
#include <string_view>

#include "symbology/bar_code_read_type.h"
#include "symbology/bar_code_type.h"
#include "symbology/symbology_type.h"

namespace tavix {

// How a symbology is found in a picture. Stacked symbols of codewords count as matrix symbols.
enum class Family { None, Linear, Databar, Postal, Matrix };

// What is special about a symbology; values of Symbology::Traits.
enum SymbologyTrait : unsigned {
  kNeedsCheck = 1,  // a symbol without check digit is no symbol, so that the settings cannot leave it out
  kTakesAddOn = 2,  // a supplement of two or five digits may stand beside it
};

// All that the code for every symbology knows of a single one.
struct Symbology {
  const char* Name;        // the enumerator of SymbologyType and BarCodeReadType
  SymbologyType Drawn{};   // zero when it is not drawn,
  BarCodeReadType Read{};  // not read as a type of its own,
  BarCodeType Caller{};    // or has no number for callers
  tavix::Family Family{};
  // Gives the check digit for what a reader has read; null when no reader asks for one.
  std::u16string (*Check)(std::u16string_view) = nullptr;
  unsigned Traits = 0;
  const char* OtherCallerName = nullptr;  // the enumerator of BarCodeType, where it differs

  // The name by which callers know the symbology, for messages.
  const char* CallerName() const { return OtherCallerName ? OtherCallerName : Name; }
  bool Has(SymbologyTrait trait) const { return (Traits & trait) != 0; }
};

// A row for every symbology.
std::span<const Symbology> Symbologies();

// The row of a type. A number that is no type, or several, gives a row that says nothing; its name is "Barcode".
const Symbology& FindSymbology(SymbologyType type);
const Symbology& FindSymbology(BarCodeReadType type);
const Symbology& FindSymbology(BarCodeType type);

inline const char* SymbologyName(SymbologyType type) { return FindSymbology(type).CallerName(); }
// The matrix symbologies take their text from the setting for two-dimensional data.
inline bool IsTwoDimensional(SymbologyType type) { return FindSymbology(type).Family == Family::Matrix; }

// The symbology to draw for a caller's number. A number that names none gives Codabar.
SymbologyType ToSymbologyType(BarCodeType type);

// The names of a set of types as callers know them, for messages: "Code39, QRCode". A set of none shows as a number.
std::string ReadTypeNames(BarCodeReadType types);

// The check digit that belongs to what a reader has read; empty for Codabar, ITF-6 and Pharmacode, which have none.
// Another type without check digit raises BarcodeException.
std::u16string CheckDigitForReadType(BarCodeReadType type, std::u16string_view text);

}  // namespace tavix
