#include "encoders/linear/australian_poste_parcel_symbology.h"

#include <string_view>

#include "base/exception.h"
#include "base/utf.h"
#include "encoders/common/character_checks.h"
#include "symbology/parcel_texts.h"

namespace tavix {
namespace {

constexpr std::u16string_view kShownPrefix = u"AP Article Id: ";
constexpr size_t kArticleStart = 8;
constexpr size_t kArticleLength = 16;

struct Field {
  enum { kDigits, kDigitsAndCapitals, kFixed } Kind;
  size_t Length;
  std::u16string_view Text = {};
};
constexpr Field kFields[] = {
    {Field::kFixed, 3, kEparcelPrefix}, {Field::kDigits, 5}, {Field::kDigitsAndCapitals, 3}, {Field::kDigits, 13},
    {Field::kFixed, 1, kEparcelMarker}, {Field::kDigits, 4},
};
constexpr size_t kLength = 29;

bool Matches(const Field& field, std::u16string_view text) {
  switch (field.Kind) {
    case Field::kDigits:
      return CharacterChecks::IsAllDigits(text);
    case Field::kDigitsAndCapitals:
      return CharacterChecks::IsAlphanumericText(text, /*strict=*/true);
    default:
      return text == field.Text;
  }
}

void Validate(std::u16string_view text) {
  auto fail = [&](const std::string& fault) {
    throw InvalidCodeException("AustralianPosteParcel: " + fault + ": '" + Utf16ToUtf8(text) + "'.");
  };
  if (text.size() != kLength) fail("the text must have 29 characters, not " + std::to_string(text.size()));
  size_t start = 0;
  for (const Field& field : kFields) {
    if (!Matches(field, text.substr(start, field.Length))) {
      const std::string expected = field.Kind == Field::kDigits              ? "digits"
                                   : field.Kind == Field::kDigitsAndCapitals ? "digits or capital letters"
                                                                             : Utf16ToUtf8(field.Text);
      fail("expected " + expected + " at character " + std::to_string(start + 1));
    }
    start += field.Length;
  }
}

}  // namespace

std::string AustralianPosteParcelSymbology::Encode(const std::u16string& text) {
  Validate(text);
  SetText(std::u16string(kShownPrefix) + text.substr(kArticleStart, kArticleLength));
  return EncodeValues(text);
}

}  // namespace tavix
