#include "readers/postal/postnet_decoder.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

// Tall bars as 1, short ones as 0.
BarText ToBars(std::string_view heights) {
  BarText bars;
  for (char height : heights) bars += height == '1' ? 'A' : 'T';
  return bars;
}

constexpr std::string_view kPostnet = "10001100101001100100101010010101";  // 12345 and 5
constexpr std::string_view kPlanet = "11110011010110011011010101101011";   // the same digits

TEST(PostnetDecoder, ReadsDigitsWithTheirCheckDigit) {
  EXPECT_EQ(DecodePostnet(ToBars(kPostnet)), u"123455");
  EXPECT_EQ(DecodePlanet(ToBars(kPlanet)), u"123455");
  EXPECT_EQ(DecodePostnet(ToBars(kPlanet)), std::nullopt);
  EXPECT_EQ(DecodePlanet(ToBars(kPostnet)), std::nullopt);
}

TEST(PostnetDecoder, RefusesWhatItsChecksTellToBeWrong) {
  const BarText bars = ToBars(kPostnet);
  EXPECT_EQ(DecodePostnet(TurnBars(bars)), std::nullopt);                              // upside down
  EXPECT_EQ(DecodePostnet(BarText(bars.rbegin(), bars.rend())), std::nullopt);         // 558690: the sum is 33
  EXPECT_EQ(DecodePostnet(ToBars("10001100011001100100101010010101")), std::nullopt);  // 1, 1: a wrong sum
  EXPECT_EQ(DecodePostnet(bars.substr(1)), std::nullopt);
  EXPECT_EQ(DecodePostnet({}), std::nullopt);
  for (size_t i = 0; i < bars.size(); ++i) {
    BarText damaged = bars;
    damaged[i] = damaged[i] == 'A' ? 'T' : 'A';
    EXPECT_EQ(DecodePostnet(damaged), std::nullopt) << i;
  }
}

}  // namespace
}  // namespace tavix
