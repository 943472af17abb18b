#include "readers/linear/parcel_reader.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "base/digits.h"
#include "readers/linear/code128_reader.h"
#include "symbology/check_digits.h"
#include "symbology/parcel_texts.h"

namespace tavix {
namespace {

bool IsCapital(char16_t character) { return character >= u'A' && character <= u'Z'; }

// Service codes and long parcel numbers: nothing but digits, and no check digit.
bool IsSwissPostNumber(std::u16string_view text) {
  if (!std::all_of(text.begin(), text.end(), IsDigit)) return false;
  if (text.size() == 18) return text.starts_with(kSwissPostLongPrefix);
  return std::find(kSwissPostServiceCodes.begin(), kSwissPostServiceCodes.end(), text) != kSwissPostServiceCodes.end();
}

// Item numbers: two letters, eight digits and their check digit, the country.
bool IsSwissPostItem(std::u16string_view text) {
  return text.size() == 13 && text.starts_with(kSwissPostItemPrefix) && text.ends_with(kSwissPostItemSuffix) &&
         (IsCapital(text[1]) || (text[1] >= u'a' && text[1] <= u'z')) &&
         std::all_of(text.begin() + 2, text.begin() + 11, IsDigit);
}

bool IsEparcel(std::u16string_view text) {
  // 0: a digit, A: a digit or a capital letter, P and M: the fixed texts.
  constexpr std::u16string_view kForm = u"PPP00000AAA0000000000000M0000";
  if (text.size() != kForm.size() || !text.starts_with(kEparcelPrefix)) return false;
  if (text[kForm.find(u'M')] != kEparcelMarker[0]) return false;
  for (size_t i = 0; i < kForm.size(); ++i) {
    if (kForm[i] == u'0' && !IsDigit(text[i])) return false;
    if (kForm[i] == u'A' && !IsDigit(text[i]) && !IsCapital(text[i])) return false;
  }
  return true;
}

}  // namespace

void ReadSwissPostParcel(PatternScanLine& line) {
  for (Code128Symbol& symbol : ReadCode128Symbols(line)) {
    const std::u16string& text = symbol.Decoded.Text;
    const bool is_item = IsSwissPostItem(text);
    if (!is_item && !IsSwissPostNumber(text)) {
      ReportAsCode128(line, std::move(symbol));
      continue;
    }
    if (is_item) {
      std::u16string check = text.substr(10, 1);
      if (SwissPostParcelCheckDigit(text.substr(2, 8)) != check) continue;
      symbol.Decoded.CheckSum = std::move(check);
    }
    ReportSymbol(line, *symbol.Reading, BarCodeReadType::SwissPostParcel, std::move(symbol.Decoded));
  }
}

void ReadAustralianPosteParcel(PatternScanLine& line) {
  for (Code128Symbol& symbol : ReadCode128Symbols(line)) {
    if (IsEparcel(symbol.Decoded.Text)) {
      ReportSymbol(line, *symbol.Reading, BarCodeReadType::AustralianPosteParcel, std::move(symbol.Decoded));
    } else {
      ReportAsCode128(line, std::move(symbol));
    }
  }
}

}  // namespace tavix
