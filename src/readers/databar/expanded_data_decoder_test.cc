#include "readers/databar/expanded_data_decoder.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "base/function_characters.h"

namespace tavix {
namespace {

const std::u16string kSeparator(1, kFnc1);

TEST(DecodeExpandedData, GivesElementsBack) {
  struct Case {
    std::vector<int> Characters;
    std::u16string Data;
  };
  for (const Case& c : {
           Case{{1550, 3462, 3622, 1024}, u"0109501101530003"},
           Case{{1550, 3462, 3622, 1024, 609, 67, 316, 3989}, u"010950110153000310ABC" + kSeparator + u"2112"},
           Case{{19, 130, 393, 3708, 2689}, u"10ABC" + kSeparator + u"2112"},
           Case{{31, 684, 3080}, u"21123"},
           Case{{19, 52, 265}, u"101AB"},
           Case{{630, 3127, 306, 0, 1750}, u"01995011015300063103001750"},
           Case{{814, 3462, 3622, 1024, 2804, 2306}, u"01995011015300063922795"},
           Case{{1006, 3462, 3622, 1024, 1178, 2914, 2175}, u"0199501101530006310300175017261231"},
       }) {
    EXPECT_EQ(DecodeExpandedData(c.Characters), kSeparator + c.Data);
  }
}

// The characters that hold these bits; spaces only part them for the eye.
std::vector<int> ToCharacters(std::string bits) {
  std::erase(bits, ' ');
  std::vector<int> characters;
  for (size_t i = 0; i < bits.size(); i += 12) characters.push_back(std::stoi(bits.substr(i, 12), nullptr, 2));
  return characters;
}

// The article number 99501101530006 without its first digit and its last: 950, 110, 153, 000.
const std::string kItem = "1110110110 0001101110 0010011001 0000000000 ";

TEST(DecodeExpandedData, KnowsTheLimitsOfEachField) {
  struct Case {
    std::string Bits;
    std::u16string Data;  // empty: no encoder writes this
  };
  const std::u16string item = u"0199501101530006";
  for (const Case& c : {
           Case{"0 0101 " + kItem + "010011100001111", item + u"3202009999"},
           Case{"0 0101 " + kItem + "010011100010000", item + u"3203000000"},
           Case{"0 0111000 " + kItem + "01100001101001111111 1001011000000000", item + u"3103099999"},
           Case{"0 0111111 " + kItem + "01100001101001111111 1001010111111111", item + u"320309999917991231"},
           Case{"0 0111000 " + kItem + "01100001101001111111 1001011000000001", u""},
           Case{"0 0100 1111101000 0001101110 0010011001 0000000000 000000000000000", u""},  // three digits, 1000
           Case{"0 0100 " + kItem, u""},                                                     // no weight
           // Small letters and punctuation, back to capitals, digits and a separator that nothing follows.
           Case{"0 0000 0010011 0000 00100 1011010 11101000 11111100 00100 100000 00101 01111", u"10a! A0"},
           Case{"0 0000 0010011 0000 111111 000000000000", u""},  // behind the last punctuation mark
       }) {
    std::string bits = c.Bits;
    std::erase(bits, ' ');
    while (bits.size() % 12 != 0) bits += '0';
    const std::optional<std::u16string> data = DecodeExpandedData(ToCharacters(bits));
    EXPECT_EQ(data.value_or(kSeparator), kSeparator + c.Data) << c.Bits;
  }
}

}  // namespace
}  // namespace tavix
