// Scans for everything at once: each symbol is read by its own reader and by no other.

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "generator/bar_code_generator.h"
#include "graphics/formats/image_decoder.h"
#include "imaging/gray_conversion.h"
#include "readers/common/scan_context.h"
#include "readers/pdf417/pdf417_test_helpers.h"
#include "scanner/reader_pipeline.h"
#include "symbology/symbologies.h"

namespace tavix {
namespace {

using enum BarCodeReadType;
using ::testing::UnorderedElementsAreArray;

struct Label {
  BarCodeType Drawn;
  const char16_t* Data;
  BarCodeReadType Read;
  const char* Text;
};

// Types that are drawn alike are read as the one that says most.
constexpr Label kLabels[] = {
    {BarCodeType::Codabar, u"40156", Codabar, "40156"},
    {BarCodeType::Code11, u"123-45", Code11, "123-45"},
    {BarCodeType::Code25, u"1234567", Standard2of5, "1234567"},
    {BarCodeType::Interleaved25, u"12345678", Interleaved2of5, "12345678"},
    {BarCodeType::Code39, u"ABC-1234", Code39Standard, "ABC-1234"},
    {BarCodeType::Code39Extended, u"Ab/c", Code39Extended, "Ab/c"},
    {BarCodeType::Code93, u"TEST93", Code93Standard, "TEST93"},
    {BarCodeType::Code93Extended, u"Test 93", Code93Extended, "Test 93"},
    {BarCodeType::Code128, u"Tavix-128", Code128, "Tavix-128"},
    {BarCodeType::EAN8, u"96385074", EAN8, "9638507"},
    {BarCodeType::EAN13, u"5901234123457", EAN13, "590123412345"},
    {BarCodeType::EAN128, u"(10)ABC(21)12", GS1Code128, "(10)ABC(21)12"},
    {BarCodeType::SSCC18, u"376104250021234569", SSCC18, "(00)376104250021234569"},
    {BarCodeType::ITF14, u"1234567890123", Interleaved2of5, "12345678901231"},
    {BarCodeType::UPCA, u"036000291452", UPCA, "03600029145"},
    {BarCodeType::UPCE, u"123456", UPCE, "0123456"},
    {BarCodeType::MSI, u"123456", MSI, "123456"},
    {BarCodeType::PZN, u"12345678", PZN, "PZN-1234567"},
    {BarCodeType::OPC, u"123456789", Interleaved2of5, "1234567897"},
    {BarCodeType::DeutschePostIdentcode, u"56310243031", Interleaved2of5, "563102430313"},
    {BarCodeType::DeutschePostLeitcode, u"2134807501640", Interleaved2of5, "21348075016401"},
    {BarCodeType::DataMatrix, u"Shelf 12, box 0815", DataMatrix, "Shelf 12, box 0815"},
    {BarCodeType::QRCode, u"https://example.com/47", QR, "https://example.com/47"},
    {BarCodeType::Aztec, u"Seat 12A, coach 7", Aztec, "Seat 12A, coach 7"},
    {BarCodeType::Pdf417, u"Driver 4711, class B", Pdf417, "Driver 4711, class B"},
};

GrayImage Draw(const Label& label) {
  auto settings = std::make_shared<BarcodeSettings>();
  settings->Type = label.Drawn;
  settings->Data = label.Data;
  settings->Unit = GraphicsUnit::Pixel;
  const bool is_matrix = FindSymbology(label.Read).Family == Family::Matrix;
  settings->X = is_matrix ? 4 : 2;
  settings->Y = label.Read == Pdf417 ? 8 : settings->X;
  settings->BarHeight = 60;
  settings->LeftMargin = settings->RightMargin = settings->TopMargin = settings->BottomMargin = 24;
  canvas::Bitmap bitmap;
  ImageDecoder::Decode(BarCodeGenerator(std::move(settings)).GenerateImageBytes(), bitmap);
  return ToGrayImage(bitmap);
}

using Found = std::vector<std::pair<std::string, std::string>>;  // names and texts

Found Scan(GrayImage picture) {
  ScanContext context({std::move(picture)}, AllSupportedTypes);
  RunReaders(context);
  Found found;
  for (const ScanResult& result : context.GetResults()) {
    const std::u16string text = result.GetText();
    found.emplace_back(ReadTypeNames(result.ReadType), std::string(text.begin(), text.end()));
  }
  return found;
}

TEST(FullScan, ReadsEachSymbolAloneOnce) {
  for (const Label& label : kLabels) {
    EXPECT_THAT(Scan(Draw(label)), UnorderedElementsAreArray(Found{{ReadTypeNames(label.Read), label.Text}}));
  }
}

// Its rows are a little like Code 128, its modules like those of Data Matrix.
TEST(FullScan, ReadsMicroPdf417AsSuch) {
  constexpr int kEvery = 5;  // of the sizes
  double angle = 0;
  for (size_t i = 0; i < std::size(kMicroPdf417Sizes); i += kEvery, angle += 30) {
    const MicroPdf417Size& size = kMicroPdf417Sizes[i];
    const std::vector<int> data(size.Rows * size.Columns - size.CheckCount, 31);  // "BB" each
    const DrawnSymbol symbol = DrawMicroPdf417(AddCheckCodewords(data, size.CheckCount), size);
    const Photograph photograph = TakePhotograph(symbol, {.ModuleSize = 3, .Angle = angle});
    std::string text;
    for (size_t k = 0; k < data.size(); ++k) text += "BB";
    EXPECT_EQ(Scan(GrayImage(photograph.Grays, photograph.Width)), (Found{{"MicroPdf417", text}}))
        << size.Rows << " rows, " << size.Columns << " columns, " << angle << " degrees";
  }
}

// Much looks a little like bars or modules.
TEST(FullScan, FindsNothingWhereThereIsNothing) {
  struct Pattern {
    const char* Name;
    bool (*IsDark)(int x, int y);
  };
  constexpr Pattern kPatterns[] = {
      {"checkerboard", [](int x, int y) { return (x / 4 + y / 4) % 2 == 0; }},
      {"hatches", [](int x, int y) { return (x + 2 * y) % 14 < 6; }},
      {"hatched box",
       [](int x, int y) {
         const int across = x + 3 * y / 2;
         const bool is_inside = x >= 40 && x < 257 && y >= 76 && y < 229;
         return is_inside && across % 10 < (across / 10 % 2 == 0 ? 3 : 5);
       }},
      {"railing",
       [](int x, int y) { return x >= 24 && x < 267 && y >= 24 && y < 215 && x % 7 < (x / 7 % 2 == 0 ? 4 : 2); }},
      {"table", [](int x, int y) { return x % 90 < 3 || y % 30 < 2; }},
      {"chart", [](int x, int y) { return x % 13 < 7 && y > x * x % 331; }},
      {"boxes", [](int x, int y) { return std::max(std::abs(x % 70 - 35), std::abs(y % 50 - 25)) % 9 < 3; }},
      {"modules", [](int x, int y) { return ((x / 6 * 73 + 29) * (y / 6 * 151 + 17) >> 7) % 2 == 0; }},
  };
  for (const Pattern& pattern : kPatterns) {
    GrayImage picture(320, 240);
    for (int y = 0; y < picture.Height; ++y) {
      for (int x = 0; x < picture.Width; ++x) picture.Row(y)[x] = pattern.IsDark(x, y) ? 20 : 235;
    }
    EXPECT_EQ(Scan(std::move(picture)), Found()) << pattern.Name;
  }
}

// The whole table on one sheet, row after row.
TEST(FullScan, ReadsASheetOfAllTypes) {
  constexpr int kWidth = 1700;
  GrayImage sheet(kWidth, 2200, 255);
  Found expected;
  Point place{0, 0};
  int row_height = 0;
  for (const Label& label : kLabels) {
    const GrayImage symbol = Draw(label);
    if (place.X + symbol.Width > kWidth) place = {0, place.Y + std::exchange(row_height, 0)};
    ASSERT_LE(place.Y + symbol.Height, sheet.Height);
    for (int y = 0; y < symbol.Height; ++y) {
      std::copy_n(symbol.Row(y), symbol.Width, sheet.Row(place.Y + y) + place.X);
    }
    place.X += symbol.Width;
    row_height = std::max(row_height, symbol.Height);
    expected.emplace_back(ReadTypeNames(label.Read), label.Text);
  }
  EXPECT_THAT(Scan(std::move(sheet)), UnorderedElementsAreArray(expected));
}

}  // namespace
}  // namespace tavix
