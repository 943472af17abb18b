#include "readers/postal/royal_mail_decoder.h"

#include <gtest/gtest.h>

namespace tavix {
namespace {

const BarText kRoyalMail = "AFTFTFDTADTAFDTFAFTADTFADTDAFDADAADDAF";

TEST(RoyalMailDecoder, ReadsCharactersWithTheirCheckCharacter) { EXPECT_EQ(DecodeRoyalMail(kRoyalMail), u"SN34RD1AK"); }

TEST(RoyalMailDecoder, RefusesWhatItsChecksTellToBeWrong) {
  EXPECT_EQ(DecodeRoyalMail(TurnBars(kRoyalMail)), std::nullopt);  // would be SXIOM86P with a right check character
  EXPECT_EQ(DecodeRoyalMail("AFTFTFDTADTAFDTFAFTADTFADTDAFDADAADADF"), std::nullopt);  // another check character
  EXPECT_EQ(DecodeRoyalMail(kRoyalMail.substr(4)), std::nullopt);
  EXPECT_EQ(DecodeRoyalMail({}), std::nullopt);
  for (size_t i = 0; i < kRoyalMail.size(); ++i) {
    for (char flipped : {FlipUpperHalf(kRoyalMail[i]), FlipLowerHalf(kRoyalMail[i])}) {
      BarText damaged = kRoyalMail;
      damaged[i] = flipped;
      EXPECT_EQ(DecodeRoyalMail(damaged), std::nullopt) << damaged;
    }
  }
}

}  // namespace
}  // namespace tavix
