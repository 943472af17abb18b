#include "symbology/databar_groups.h"

#include <array>

namespace tavix {
namespace {

// First value, then modules, widest element and number of sets of both halves.
constexpr DatabarCharacterGroup kOutsideGroups[] = {
    {0, {{12, 8, 161}, {4, 1, 1}}},    {161, {{10, 6, 80}, {6, 3, 10}}},  {961, {{8, 4, 31}, {8, 5, 34}}},
    {2015, {{6, 3, 10}, {10, 6, 70}}}, {2715, {{4, 1, 1}, {12, 8, 126}}},
};
constexpr DatabarCharacterGroup kInsideGroups[] = {
    {0, {{5, 2, 4}, {10, 7, 84}}},
    {336, {{7, 4, 20}, {8, 5, 35}}},
    {1036, {{9, 6, 48}, {6, 3, 10}}},
    {1516, {{11, 8, 81}, {4, 1, 1}}},
};
constexpr DatabarCharacterGroup kLimitedGroups[] = {
    {0, {{17, 6, 6538}, {9, 3, 28}}},         {183064, {{13, 5, 875}, {13, 4, 728}}},
    {820064, {{9, 3, 28}, {17, 6, 6454}}},    {1000776, {{15, 5, 2415}, {11, 4, 203}}},
    {1491021, {{11, 4, 203}, {15, 5, 2408}}}, {1979845, {{19, 8, 17094}, {7, 1, 1}}},
    {1996939, {{7, 1, 1}, {19, 8, 16632}}},
};
constexpr DatabarCharacterGroup kExpandedGroups[] = {
    {0, {{12, 7, 87}, {5, 2, 4}}},      {348, {{10, 5, 52}, {7, 4, 20}}},  {1388, {{8, 4, 30}, {9, 5, 52}}},
    {2948, {{6, 3, 10}, {11, 6, 104}}}, {3988, {{4, 1, 1}, {13, 8, 204}}},
};

constexpr std::array<std::string_view, 89> kLimitedCheckWidths = {
    "11111111113311", "11111111123211", "11111111133111", "11111112113211", "11111112123111", "11111113113111",
    "11111211113211", "11111211123111", "11111212113111", "11111311113111", "11121111113211", "11121111123111",
    "11121112113111", "11121211113111", "11131111113111", "12111111113211", "12111111123111", "12111112113111",
    "12111211113111", "12121111113111", "13111111113111", "11111111212311", "11111111222211", "11111111232111",
    "11111112212211", "11111112222111", "11111113212111", "11111211212211", "11111211222111", "11111212212111",
    "11111311212111", "11121111212211", "11121111222111", "11121112212111", "11121211212111", "11131111212111",
    "12111111212211", "12111111222111", "12111112212111", "12111211212111", "12121111212111", "13111111212111",
    "11111111311311", "11111111321211", "11111112311211", "11121111311211", "12111111311211", "11111121112311",
    "11111121122211", "11111121132111", "11111122112211", "11121121112211", "11121121122111", "11121122112111",
    "11121221112111", "11131121112111", "12111121112211", "12111121122111", "12121121112111", "11112111112311",
    "11112111122211", "11112111132111", "11112112112211", "11112112122111", "11112211112211", "12112111112211",
    "12112111122111", "12112112112111", "12112211112111", "12122111112111", "13112111112111", "11211111112311",
    "11211111122211", "11211111132111", "11211112112211", "11211112122111", "11211113112111", "11211211112211",
    "11211211122111", "11221111112211", "21111111122211", "21111111132111", "21111112112211", "21111112122111",
    "21111113112111", "21111211122111", "21111212112111", "21121111122111", "21111111221211",
};

constexpr std::array<std::string_view, 6> kExpandedFinders = {"18411", "36411", "34611", "32811", "26511", "22911"};

constexpr int kMinExpandedCharacters = 4;

// The finders say how long the row is. For 4 characters, for 5 and 6, for 7 and 8 ...
constexpr std::array<std::string_view, 10> kExpandedFinderRows = {
    "Aa", "AbB", "AcBd", "AeBdC", "AeBdDf", "AeBdEfF", "AaBbCcDd", "AaBbCcDeE", "AaBbCcDeFf", "AaBbCdDeEfF",
};

// The first weight of each character of Expanded.
constexpr auto kFirstWeights = [] {
  std::array<int, 23> weights{};
  int weight = 1;
  for (int& first : weights) {
    first = weight;
    for (int i = 0; i < 8; ++i) weight = 3 * weight % 211;
  }
  return weights;
}();

// The widths weigh 1, 3, 9 ... times `weight`.
int WeightedSum(std::string_view widths, int modulus, int weight = 1) {
  int sum = 0;
  for (char width : widths) {
    sum += (width - '0') * weight;
    weight = 3 * weight % modulus;
  }
  return sum % modulus;
}

}  // namespace

const DatabarCharacterKind kDatabarOutside = {kOutsideGroups, 4, /*NarrowHalf=*/1, /*FastHalf=*/1};
const DatabarCharacterKind kDatabarInside = {kInsideGroups, 4, /*NarrowHalf=*/0, /*FastHalf=*/0};
const DatabarCharacterKind kDatabarLimited = {kLimitedGroups, 7, /*NarrowHalf=*/1, /*FastHalf=*/1};
const DatabarCharacterKind kDatabarExpanded = {kExpandedGroups, 4, /*NarrowHalf=*/0, /*FastHalf=*/1};

DatabarFinderPair DatabarFinders(std::string_view widths) {
  int pair = WeightedSum(widths, 79);
  // The first finder never stands with the last one.
  if (pair >= 8) ++pair;
  if (pair >= 72) ++pair;
  return {kDatabarFinders[pair / 9], kDatabarFinders[pair % 9]};
}

std::string_view DatabarLimitedCheckWidths(std::string_view widths) {
  return kLimitedCheckWidths[WeightedSum(widths, 89)];
}

std::string_view DatabarExpandedFinders(size_t character_count) {
  const size_t row = (character_count - kMinExpandedCharacters + 1) / 2;
  return character_count >= kMinExpandedCharacters && row < kExpandedFinderRows.size() ? kExpandedFinderRows[row] : "";
}

std::string DatabarExpandedFinderWidths(char finder) {
  const bool mirrored = finder >= 'a';
  const std::string_view widths = kExpandedFinders[finder - (mirrored ? 'a' : 'A')];
  return mirrored ? MirrorWidths(widths) : std::string(widths);
}

int DatabarExpandedCheckValue(std::string_view widths) {
  const size_t count = widths.size() / 8;
  const std::string_view finders = DatabarExpandedFinders(count + 1);
  int sum = 0;
  for (size_t i = 1; i <= count; ++i) {
    // The weights of a character go with the finder beside it and with the side of the finder on which it stands.
    const char finder = finders[i / 2];
    const int place = finder >= 'a' ? 4 * (finder - 'a') + 2 : 4 * (finder - 'A');
    sum += WeightedSum(widths.substr(8 * (i - 1), 8), 211, kFirstWeights[i % 2 == 0 ? place - 1 : place]);
  }
  return 211 * static_cast<int>(count + 1 - kMinExpandedCharacters) + sum % 211;
}

size_t DatabarExpandedCharacterCount(int check_value) {
  return static_cast<size_t>(check_value / 211 + kMinExpandedCharacters);
}

}  // namespace tavix
