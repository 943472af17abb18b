#include "encoders/postal/australia_post_symbology.h"

#include <algorithm>
#include <array>
#include <vector>

#include "base/galois_field.h"
#include "base/reed_solomon_encoder.h"
#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "symbology/australia_post_tables.h"

namespace tavix {
namespace {

constexpr PostalSizes kAustraliaPostSizes = {.Unit = GraphicsUnit::Millimeter,
                                             .Module = {0.4f, 0.5f, 0.6f},
                                             .Pitch = {0.8f, 1.2f},
                                             .FullBar = {4.2f, 5, 5.8f},
                                             .HalfBar = 3.15f / 5};

constexpr size_t kDeliveryPointLength = 8;
constexpr int kParityCount = 4;

struct Format {
  int Code;
  size_t CustomerCharacters;
  size_t CustomerBars;  // with fillers
};
// The first also stands for every other code.
constexpr std::array<Format, 6> kFormats = {
    {{11, 0, 1}, {45, 0, 1}, {59, 5, 16}, {62, 10, 31}, {87, 0, 1}, {92, 0, 1}}};

const Format& FindFormat(int code) {
  const auto* format = std::ranges::find(kFormats, code, &Format::Code);
  return format == kFormats.end() ? kFormats[0] : *format;
}

// Three bars are a symbol of the error correction, 0 to 63.
int ToSymbol(std::string_view bars) { return 16 * (bars[0] - '0') + 4 * (bars[1] - '0') + bars[2] - '0'; }
std::string ToBars(size_t symbol) {
  return {char('0' + symbol / 16), char('0' + symbol / 4 % 4), char('0' + symbol % 4)};
}

std::vector<int> ComputeParity(std::string_view bars) {
  static const ReedSolomonEncoder kEncoder(Gf64(), 1, kParityCount);
  std::vector<int> symbols;
  for (size_t i = 0; i < bars.size(); i += 3) symbols.push_back(ToSymbol(bars.substr(i, 3)));
  return kEncoder.Encode(symbols);
}

}  // namespace

AustraliaPostSymbology::AustraliaPostSymbology(GeneratorContext context)
    : PostalSymbology(std::move(context), kAustraliaPostSizes) {}

std::string AustraliaPostSymbology::Encode(const std::u16string& text) {
  const std::u16string delivery_point = text.substr(0, kDeliveryPointLength);
  if (delivery_point.size() != kDeliveryPointLength || !CharacterChecks::IsAllDigits(delivery_point)) {
    throw InvalidData("the data must begin with eight digits, the delivery point: '" + Utf16ToUtf8(text) + "'");
  }
  const Format& format = FindFormat(Context().AustraliaPostFormatCode);
  const std::u16string customer_text = text.substr(kDeliveryPointLength, format.CustomerCharacters);
  const std::u16string format_code = Latin1ToUtf16(std::to_string(format.Code));

  std::string bars;
  for (char16_t digit : format_code + delivery_point) bars += kAustraliaPostDigits[digit - u'0'];
  std::string customer_bars;
  for (char16_t character : customer_text) {
    const size_t symbol = kAustraliaPostCharacters.find(character);
    if (symbol == kAustraliaPostCharacters.npos) {
      throw InvalidData("there are no bars for '" + Utf16ToUtf8({&character, 1}) + "'");
    }
    customer_bars += ToBars(symbol);
  }
  customer_bars.resize(format.CustomerBars, kAustraliaPostFiller[0]);
  bars += customer_bars;

  std::u16string shown = format_code + u' ' + delivery_point;
  if (!customer_text.empty()) shown += u' ' + customer_text;
  for (int symbol : ComputeParity(bars)) {
    bars += ToBars(symbol);
    shown += u' ' + Latin1ToUtf16(std::to_string(symbol));
  }
  SetText(std::move(shown));

  bars.insert(0, kAustraliaPostStartStop).append(kAustraliaPostStartStop);
  for (char& bar : bars) bar = "FADT"[bar - '0'];
  return ToPattern(bars);
}

}  // namespace tavix
