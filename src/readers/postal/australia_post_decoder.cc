#include "readers/postal/australia_post_decoder.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "base/galois_field.h"
#include "base/reed_solomon_decoder.h"
#include "symbology/australia_post_tables.h"

namespace tavix {
namespace {

constexpr int kParityCount = 4;
constexpr size_t kSymbolBars = 3;  // of the error correction
constexpr size_t kFormatBars = 4;
constexpr size_t kDeliveryPointBars = 16;

// How many bars the customer has in a symbol. Only the format codes 59 and 62 say that there are some.
struct Format {
  size_t Bars;
  std::string_view CustomerFormat;
  size_t CustomerBars;
};
constexpr Format kFormats[] = {{37, "", 0}, {52, "1230", 16}, {67, "2002", 31}};

// The bars between start and stop as 0 to 3, corrected, without parity.
std::optional<std::string> CorrectBars(std::string_view bars) {
  std::vector<int> symbols;
  for (size_t i = 0; i < bars.size(); i += kSymbolBars) {
    symbols.push_back(16 * (bars[i] - '0') + 4 * (bars[i + 1] - '0') + bars[i + 2] - '0');
  }
  if (!ReedSolomonDecoder(Gf64(), 1).Decode(symbols, kParityCount)) return {};
  symbols.resize(symbols.size() - kParityCount);
  std::string corrected;
  for (int symbol : symbols) {
    for (int place : {16, 4, 1}) corrected += static_cast<char>('0' + symbol / place % 4);
  }
  return corrected;
}

std::optional<std::u16string> ToDigits(std::string_view bars) {
  std::u16string digits;
  for (size_t i = 0; i + 1 < bars.size(); i += 2) {
    const auto* digit = std::ranges::find(kAustraliaPostDigits, bars.substr(i, 2));
    if (digit == kAustraliaPostDigits.end()) return {};
    digits += static_cast<char16_t>(u'0' + (digit - kAustraliaPostDigits.begin()));
  }
  return digits;
}

std::u16string ToCharacters(std::string_view bars) {
  std::u16string text;
  for (size_t i = 0; i + 2 < bars.size(); i += 3) {
    text += kAustraliaPostCharacters[16 * (bars[i] - '0') + 4 * (bars[i + 1] - '0') + bars[i + 2] - '0'];
  }
  return text;
}

std::optional<std::u16string> ReadCustomerField(std::string_view bars, int32_t mode) {
  if (mode == 0) return ToCharacters(bars);
  // No digit ends with a filler.
  if (mode == 1) return ToDigits(bars.substr(0, bars.find_last_not_of(kAustraliaPostFiller) + 1));
  return std::u16string(bars.begin(), bars.end());
}

}  // namespace

std::optional<std::u16string> DecodeAustraliaPost(const BarText& letters, int32_t customer_info_mode) {
  const auto* format = std::ranges::find(kFormats, letters.size(), &Format::Bars);
  if (format == std::end(kFormats)) return {};
  std::string bars;
  for (char letter : letters) bars += static_cast<char>('0' + std::string_view("FADT").find(letter));
  if (!bars.starts_with(kAustraliaPostStartStop) || !bars.ends_with(kAustraliaPostStartStop)) return {};
  const size_t frame = kAustraliaPostStartStop.size();
  const std::optional<std::string> data = CorrectBars(std::string_view(bars).substr(frame, bars.size() - 2 * frame));
  if (!data) return {};

  const std::string_view fields = *data;
  std::optional<std::u16string> text = ToDigits(fields.substr(0, kFormatBars + kDeliveryPointBars));
  if (text && fields.substr(0, kFormatBars) == format->CustomerFormat) {
    const std::optional<std::u16string> customer =
        ReadCustomerField(fields.substr(kFormatBars + kDeliveryPointBars, format->CustomerBars), customer_info_mode);
    if (!customer) return {};
    *text += *customer;
  }
  return text;
}

}  // namespace tavix
