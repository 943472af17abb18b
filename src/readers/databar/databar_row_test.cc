#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include "readers/common/scan_context.h"
#include "readers/databar/databar_expanded_reader.h"
#include "readers/databar/databar_item_reader.h"
#include "symbology/databar_groups.h"

namespace tavix {
namespace {

using enum BarCodeReadType;
using Runs = std::vector<int32_t>;

struct Symbol {
  LinearReader Read;
  BarCodeReadType Type;
  std::string_view Widths;  // in modules, from the guard space in front of the first bar to the last bar
  std::u16string Text;
  std::u16string CheckSum = {};
};

const Symbol kSymbols[] = {
    {ReadDatabarOmniDirectional, DatabarOmniDirectional, "1111331151274111221215125121112112833212123211",
     u"(01)2001234567890", u"9"},
    {ReadDatabarLimited, DatabarLimited, "1111116331311121111111132121111521111331231111", u"(01)0036000291452", u"2"},
    {ReadDatabarExpanded, DatabarExpanded,
     "1121423212184113422111321162311116431123612111251322364113125121213421123118233214114111",
     u"(01)98898765432106(3202)012345(15)991231"},
    {ReadDatabarExpanded, DatabarExpanded, "111421314118411411214131142215111463311242133412111436411331224111",
     u"(01)90012345678908(10)1"},
};

// The runs of a line across a symbol, with one blank module beside the last bar, too. `growth`: by how many modules
// bars are too wide.
Runs ToRuns(std::string_view widths, double module = 3, double growth = 0) {
  Runs runs;
  double position = 0.3;
  int32_t last_edge = 0;
  auto add = [&](double edge) {
    const int32_t pixel = static_cast<int32_t>(std::lround(edge * module));
    runs.push_back(pixel - last_edge);
    last_edge = pixel;
  };
  for (size_t i = 0; i < widths.size(); ++i) {
    position += widths[i] - '0';
    add(position + (i % 2 == 0 ? -growth : growth) / 2);
  }
  add(position + 1);
  return runs;
}

std::vector<ScanResult> Read(LinearReader read, Runs runs) {
  ScanContext context({GrayImage(1, 1)}, AllSupportedTypes);
  ResultCollector collector;
  PatternScanLine line(context, collector, std::move(runs));
  read(line);
  return line.GetResults();
}

void ExpectSymbol(const std::vector<ScanResult>& results, const Symbol& symbol, size_t start = 1) {
  SCOPED_TRACE(testing::PrintToString(symbol.Text));
  ASSERT_EQ(results.size(), 1u);
  EXPECT_EQ(results[0].ReadType, symbol.Type);
  EXPECT_EQ(results[0].GetText(), symbol.Text);
  EXPECT_EQ(results[0].CheckSum.value_or(u""), symbol.CheckSum);
  EXPECT_EQ(results[0].StartIndex, static_cast<int>(start));
  EXPECT_EQ(results[0].EndIndex, static_cast<int>(start + symbol.Widths.size() - 2));
}

TEST(DatabarReaders, ReadSymbolsOfAnySize) {
  for (const Symbol& symbol : kSymbols) {
    for (double module : {2.0, 2.2, 2.5, 3.5, 5.5, 40.0}) {
      for (double growth : {-0.3, 0.0, 0.3}) {
        SCOPED_TRACE(testing::Message() << module << " pixels a module, bars " << growth << " modules too wide");
        ExpectSymbol(Read(symbol.Read, ToRuns(symbol.Widths, module, growth)), symbol);
      }
    }
    EXPECT_EQ(Read(symbol.Read, ToRuns(symbol.Widths))[0].Confidence, 100);
    EXPECT_LT(Read(symbol.Read, ToRuns(symbol.Widths, 2.5))[0].Confidence, 95);
  }
}

// Moves the edges of a line; `place` tells where in pixels an edge now lies.
template <typename Place>
Runs MoveEdges(const Runs& runs, Place place) {
  Runs moved;
  int32_t edge = 0;
  int32_t last = 0;
  for (int32_t run : runs) {
    edge += run;
    const int32_t pixel = static_cast<int32_t>(std::lround(place(edge)));
    moved.push_back(pixel - last);
    last = pixel;
  }
  return moved;
}

TEST(DatabarReaders, ReadSymbolsAroundABottle) {
  constexpr double kHalfAngle = 0.8;  // of the part of the bottle that the symbol covers; 46 degrees
  for (const Symbol& symbol : kSymbols) {
    const Runs flat = ToRuns(symbol.Widths, 16);
    const double radius = std::accumulate(flat.begin(), flat.end(), 0) / 2.0;
    const Runs bent = MoveEdges(flat, [&](double edge) {
      return radius * (1 + std::sin(kHalfAngle * (edge / radius - 1)) / std::sin(kHalfAngle));
    });
    ExpectSymbol(Read(symbol.Read, bent), symbol);
  }
}

TEST(DatabarReaders, ReadSymbolsWhoseEdgesAreNotInTheirPlace) {
  std::mt19937 random(1);
  for (const Symbol& symbol : kSymbols) {
    int texts = 0;
    for (int i = 0; i < 1000; ++i) {
      // Up to a quarter of a module.
      const Runs runs =
          MoveEdges(ToRuns(symbol.Widths, 20), [&](int edge) { return edge + static_cast<int>(random() % 11) - 5; });
      for (const ScanResult& result : Read(symbol.Read, runs)) {
        EXPECT_EQ(result.GetText(), symbol.Text);
        ++texts;
      }
    }
    // Without finders there is nothing to bear out a guess.
    EXPECT_GT(texts, symbol.Type == DatabarLimited ? 600 : 800) << testing::PrintToString(symbol.Text);
  }
}

TEST(DatabarReaders, NeedNoQuietZone) {
  for (const Symbol& symbol : kSymbols) {
    // A small label on something dark, with other bars beside it.
    Runs runs = {7, 5, 12, 90};
    const Runs bars = ToRuns(symbol.Widths);
    runs.insert(runs.end(), bars.begin(), bars.end());
    runs.insert(runs.end(), {80, 6, 3, 9});
    ExpectSymbol(Read(symbol.Read, runs), symbol, 5);

    // Two labels side by side.
    runs = bars;
    runs.insert(runs.end(), bars.begin() + 1, bars.end());
    EXPECT_EQ(Read(symbol.Read, runs).size(), 2u);

    // A line that ends within the last bar has a quiet zone in its place.
    runs = bars;
    runs.pop_back();
    runs.back() = 30;
    ASSERT_EQ(Read(symbol.Read, runs).size(), 1u);
    EXPECT_EQ(Read(symbol.Read, runs)[0].GetText(), symbol.Text);
  }
}

TEST(DatabarReaders, NeverGiveAnotherText) {
  for (const Symbol& symbol : kSymbols) {
    int texts = 0;
    for (size_t edge = 2; edge < symbol.Widths.size(); ++edge) {
      for (int move : {-1, 1}) {
        std::string widths(symbol.Widths);
        widths[edge - 1] = static_cast<char>(widths[edge - 1] + move);
        widths[edge] = static_cast<char>(widths[edge] - move);
        if (widths[edge - 1] == '0' || widths[edge] == '0') continue;
        for (const ScanResult& result : Read(symbol.Read, ToRuns(widths))) {
          EXPECT_EQ(result.GetText(), symbol.Text) << "edge " << edge;
          ++texts;
        }
      }
    }
    EXPECT_LT(texts, 20);  // finders bear some damage

    Runs reversed = ToRuns(symbol.Widths);
    std::reverse(reversed.begin(), reversed.end());
    EXPECT_TRUE(Read(symbol.Read, reversed).empty());
  }
}

std::string OmniDirectionalWidths(int64_t number) {
  auto character = [](const DatabarCharacterKind& kind, int64_t value) {
    return DatabarCharacterWidths(kind, static_cast<int>(value));
  };
  const int64_t left = number / kDatabarHalfValues;
  const int64_t right = number % kDatabarHalfValues;
  const std::string left_outside = character(kDatabarOutside, left / kDatabarInsideValues);
  const std::string left_inside = character(kDatabarInside, left % kDatabarInsideValues);
  const std::string right_outside = character(kDatabarOutside, right / kDatabarInsideValues);
  const std::string right_inside = character(kDatabarInside, right % kDatabarInsideValues);
  const DatabarFinderPair finders = DatabarFinders(left_outside + left_inside + right_outside + right_inside);
  return "11" + left_outside + std::string(finders.Left) + MirrorWidths(left_inside) + right_inside +
         MirrorWidths(finders.Right) + MirrorWidths(right_outside) + "11";
}

std::string LimitedWidths(int64_t number) {
  const std::string left = DatabarCharacterWidths(kDatabarLimited, static_cast<int>(number / kDatabarLimitedValues));
  const std::string right = DatabarCharacterWidths(kDatabarLimited, static_cast<int>(number % kDatabarLimitedValues));
  return "11" + left + std::string(DatabarLimitedCheckWidths(left + right)) + right + "11";
}

// The bars of a composite symbol hold a larger number, which tells that more stands above them.
TEST(DatabarReaders, ReadTheNumberOfACompositeSymbol) {
  struct Case {
    LinearReader Read;
    std::string Widths;
    std::u16string Text;  // empty: no symbol has this number
  };
  for (const Case& c : {
           Case{ReadDatabarOmniDirectional, OmniDirectionalWidths(9'999'999'999'999), u"(01)9999999999999"},
           Case{ReadDatabarOmniDirectional, OmniDirectionalWidths(10'000'000'000'000), u"(01)0000000000000"},
           Case{ReadDatabarOmniDirectional, OmniDirectionalWidths(12'001'234'567'890), u"(01)2001234567890"},
           Case{ReadDatabarOmniDirectional, OmniDirectionalWidths(20'000'000'000'000), u""},
           Case{ReadDatabarLimited, LimitedWidths(1'999'999'999'999), u"(01)1999999999999"},
           Case{ReadDatabarLimited, LimitedWidths(2'000'000'000'000), u""},
           Case{ReadDatabarLimited, LimitedWidths(2'015'133'531'096), u"(01)0000000000000"},
           Case{ReadDatabarLimited, LimitedWidths(2'051'133'822'548), u"(01)0036000291452"},
       }) {
    const std::vector<ScanResult> results = Read(c.Read, ToRuns(c.Widths));
    EXPECT_EQ(results.empty() ? u"" : results[0].GetText(), c.Text);
  }
}

}  // namespace
}  // namespace tavix
