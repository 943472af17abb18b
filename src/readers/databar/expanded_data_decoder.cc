#include "readers/databar/expanded_data_decoder.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/bit_stream.h"
#include "base/function_characters.h"
#include "readers/databar/databar_row.h"
#include "symbology/check_digits.h"
#include "symbology/databar_groups.h"

namespace tavix {
namespace {

BitStream JoinCharacters(std::span<const int> characters) {
  std::vector<uint8_t> bits;
  for (int character : characters) {
    const std::vector<uint8_t> more = BitPacking::ToBits(character, kDatabarExpandedCharacterBits);
    bits.insert(bits.end(), more.begin(), more.end());
  }
  return BitStream(BitPacking::PackToBytes(bits), static_cast<int>(bits.size()));
}

class ElementDecoder {
 public:
  explicit ElementDecoder(std::span<const int> characters) : bits_(JoinCharacters(characters)) {}

  std::optional<std::u16string> Decode() {
    bits_.ReadBits(1);  // set when the symbol is a part of a composite one
    DecodeElements();
    if (!is_valid_) return std::nullopt;
    if (text_.back() == kFnc1) text_.pop_back();
    return std::move(text_);
  }

 private:
  // The first bits say how the elements are packed. No code is the beginning of another.
  void DecodeElements() {
    if (Skip(1, 0b1)) {
      SkipLength();
      DecodeItemNumber(ReadNumber(4, 1));
      DecodeGeneralData();
    } else if (Skip(2, 0b00)) {
      SkipLength();
      DecodeGeneralData();
    } else if (Skip(4, 0b0100)) {
      DecodeItemNumber(u"9");
      text_ += u"3103" + ReadNumber(15, 6);
    } else if (Skip(4, 0b0101)) {
      DecodeItemNumber(u"9");
      const int weight = Read(15);
      text_ += weight < 10000 ? u"3202" + ToDatabarDigits(weight, 6) : u"3203" + ToDatabarDigits(weight - 10000, 6);
    } else if (Skip(5, 0b01100)) {
      SkipLength();
      DecodeItemNumber(u"9");
      text_ += u"392" + ReadNumber(2, 1);
      DecodeGeneralData();
    } else if (Skip(5, 0b01101)) {
      SkipLength();
      DecodeItemNumber(u"9");
      text_ += u"393" + ReadNumber(2, 1);
      text_ += ReadNumber(10, 3);
      DecodeGeneralData();
    } else {
      Read(4);
      DecodeWeightAndDate();
    }
  }

  void DecodeWeightAndDate() {
    constexpr std::u16string_view kDates[] = {u"11", u"13", u"15", u"17"};
    constexpr int kNoDate = 38400;
    const std::u16string_view date_identifier = kDates[Read(2)];
    const std::u16string weight_identifier = Read(1) == 0 ? u"310" : u"320";
    DecodeItemNumber(u"9");
    // The place of the decimal point, then five digits.
    const std::u16string weight = ReadNumber(20, 6);
    text_ += weight_identifier + weight[0] + u'0' + weight.substr(1);
    const int date = Read(16);
    if (date == kNoDate) return;
    if (date > kNoDate) is_valid_ = false;
    text_ += date_identifier;
    text_ += ToDatabarDigits(date / 384, 2) + ToDatabarDigits(date % 384 / 32 + 1, 2) + ToDatabarDigits(date % 32, 2);
  }

  // An article number: twelve digits behind the first one, and the check digit, which is not stored.
  void DecodeItemNumber(std::u16string number) {
    for (int i = 0; i < 4; ++i) number += ReadNumber(10, 3);
    text_ += u"01" + number + Gs1Mod10CheckDigit(number);
  }

  void DecodeGeneralData() {
    enum { kNumeric, kAlphanumeric, kIso646 } mode = kNumeric;
    while (is_valid_) {
      if (mode == kNumeric) {
        if (bits_.AvailableBits() < 4) return;
        if (Skip(4, 0b0000)) {
          mode = kAlphanumeric;
        } else if (bits_.AvailableBits() < 7) {
          text_ += ToDigit(Read(4) - 1);
          return;
        } else {
          const int pair = Read(7) - 8;
          text_ += ToDigitOrFnc1(pair / 11);
          text_ += ToDigitOrFnc1(pair % 11);
        }
      } else if (Skip(3, 0b000)) {
        mode = kNumeric;
      } else if (bits_.AvailableBits() < 5) {
        return;
      } else if (Skip(5, 0b00100)) {
        mode = mode == kAlphanumeric ? kIso646 : kAlphanumeric;
      } else if (Skip(5, 0b01111)) {
        text_ += kFnc1;
        mode = kNumeric;
      } else if (bits_.PeekBits(5) < 0b01111) {
        text_ += ToDigit(Read(5) - 5);
      } else {
        text_ += mode == kAlphanumeric ? ReadAlphanumeric() : ReadIso646();
      }
    }
  }

  char16_t ReadAlphanumeric() {
    const int code = Read(6);
    return code < 58 ? static_cast<char16_t>(u'A' + code - 32) : Pick(kDatabarAlphanumericPunctuation, code - 58);
  }

  char16_t ReadIso646() {
    const int code = static_cast<int>(bits_.PeekBits(7));
    if (code < 90) return static_cast<char16_t>(u'A' + Read(7) - 64);
    if (code < 116) return static_cast<char16_t>(u'a' + Read(7) - 90);
    return Pick(kDatabarIso646Punctuation, Read(8) - 232);
  }

  char16_t Pick(std::u16string_view characters, int place) {
    if (place >= 0 && place < static_cast<int>(characters.size())) return characters[place];
    is_valid_ = false;
    return u' ';
  }

  char16_t ToDigit(int value) { return Pick(u"0123456789", value); }
  char16_t ToDigitOrFnc1(int value) { return value == 10 ? kFnc1 : ToDigit(value); }

  // Whether the next bits are this code, which is then left behind.
  bool Skip(int length, uint32_t code) {
    if (bits_.AvailableBits() < length || bits_.PeekBits(length) != code) return false;
    bits_.ReadBits(length);
    return true;
  }

  // How many characters the symbol has, roughly: its row says it, too.
  void SkipLength() { Read(2); }

  int Read(int length) {
    if (bits_.AvailableBits() < length) is_valid_ = false;
    return static_cast<int>(bits_.ReadBits(length));
  }

  // A number of so many digits.
  std::u16string ReadNumber(int length, size_t digits) {
    const int number = Read(length);
    if (std::to_string(number).size() > digits) is_valid_ = false;
    return ToDatabarDigits(number, digits);
  }

  BitStream bits_;
  std::u16string text_ = {kFnc1};
  bool is_valid_ = true;  // false once the bits make no sense
};

}  // namespace

std::optional<std::u16string> DecodeExpandedData(std::span<const int> characters) {
  return ElementDecoder(characters).Decode();
}

}  // namespace tavix
