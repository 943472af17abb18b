#include "scanner/barcode_scanner.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "base/exception.h"
#include "graphics/formats/bitmap_encoding.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"
#include "scanner/scan_engine.h"

namespace tavix {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

// Takes the dark pixels of a picture for one QR code, unless there are none.
class SquareStage : public ReaderStage {
 public:
  void Run(ScanContext& context) override {
    ScanResult result(u"gr\u00C3\u00BCn", BarCodeReadType::QR);  // UTF-8, one character a byte
    for (int y = 0; y < context.GetHeight(); ++y) {
      const uint8_t* row = context.Gray().Row(y);
      const uint8_t* end = row + context.GetWidth();
      const uint8_t* first = std::find_if(row, end, [](uint8_t gray) { return gray < 128; });
      if (first == end) continue;
      int left = static_cast<int>(first - row);
      int right = static_cast<int>(std::find_if(first, end, [](uint8_t gray) { return gray >= 128; }) - row) - 1;
      if (result.Points.empty()) result.Points = {{left, y}, {right, y}, {right, y}, {left, y}};
      result.Points[2].Y = result.Points[3].Y = y;
    }
    result.CheckSum = u"7";
    if (!result.Points.empty()) context.GetResults().push_back(result);
  }
};

class BarcodeScannerTest : public ::testing::Test {
 protected:
  BarcodeScannerTest() { ReaderStages() = {{BarCodeReadType::QR, true, CreateStage<SquareStage>}}; }
  ~BarcodeScannerTest() override {
    ReaderStages() = stages_;
    std::filesystem::remove(path_);
  }

  // A PNG file, white, with a black square from (30, 20) to (69, 59) on request.
  static std::vector<uint8_t> MakePicture(bool with_square) {
    canvas::Bitmap bitmap(100, 80);
    std::fill_n(bitmap.Pixels(), bitmap.ByteCount(), 255);
    for (int y = 20; with_square && y < 60; ++y) {
      for (int x = 30; x < 70; ++x) bitmap.SetColor(x, y, 0xFF000000);
    }
    return BitmapEncoding::ToPngBytes(bitmap);
  }

  const std::string& Save(const std::vector<uint8_t>& bytes) {
    std::ofstream(path_, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return path_;
  }

 private:
  std::vector<ReaderStageRow> stages_ = ReaderStages();
  std::string path_ = std::filesystem::temp_directory_path() / ("tavix_scan_" + std::to_string(::getpid()));
};

TEST_F(BarcodeScannerTest, ReadsFilesAndStreams) {
  std::string path = Save(MakePicture(true));
  EXPECT_THAT(BarcodeScanner::Scan(path), ElementsAre(u"gr\u00FCn"));
  EXPECT_THAT(BarcodeScanner::Scan(path, BarCodeType::QRCode, true), ElementsAre(u"gr\u00FCn7"));
  EXPECT_EQ(BarcodeScanner::ScanOne(path, {}, true), u"gr\u00FCn7");

  std::vector<BarcodeInfo> infos = BarcodeScanner::ScanInfo(path);
  ASSERT_EQ(infos.size(), 1u);
  EXPECT_EQ(infos[0].DataString, u"gr\u00C3\u00BCn");
  EXPECT_EQ(infos[0].BarCodeReadType, BarCodeReadType::QR);
  EXPECT_THAT(infos[0].Vertexes(), ElementsAre(Point{30, 20}, Point{69, 20}, Point{69, 59}, Point{30, 59}));

  // With a type a stream is read from its position; it stays there, so that the next scan finds the picture too.
  std::vector<uint8_t> bytes = MakePicture(true);
  bytes.insert(bytes.begin(), 10, 'x');
  MemoryStream stream{std::span<const uint8_t>(bytes)};
  EXPECT_THROW(BarcodeScanner::Scan(&stream, BarCodeType::QRCode), ArgumentException);
  stream.SetPosition(10);
  EXPECT_EQ(BarcodeScanner::ScanOne(&stream, BarCodeType::QRCode), u"gr\u00FCn");
  EXPECT_EQ(BarcodeScanner::ScanOne(&stream, BarCodeType::QRCode), u"gr\u00FCn");
  EXPECT_THROW(BarcodeScanner::ScanOne(&stream), ArgumentException);
}

TEST_F(BarcodeScannerTest, FindsNothingInAPictureWithoutBarcodes) {
  std::string path = Save(MakePicture(false));
  EXPECT_THAT(BarcodeScanner::Scan(path), IsEmpty());
  EXPECT_THAT(BarcodeScanner::ScanInfo(path), IsEmpty());
  EXPECT_EQ(BarcodeScanner::ScanOne(path, {}, true), u"");
}

TEST_F(BarcodeScannerTest, RefusesWhatItCannotScan) {
  std::vector<uint8_t> picture = MakePicture(true);
  std::vector<uint8_t> corrupt(picture.begin(), picture.begin() + 30);
  for (const std::vector<uint8_t>& bytes : {std::vector<uint8_t>{}, std::vector<uint8_t>(1000, 'x'), corrupt}) {
    EXPECT_THROW(BarcodeScanner::Scan(Save(bytes)), ArgumentException) << bytes.size();
    std::filesystem::remove(Save(bytes));
  }
  for (const std::string& path : {std::string(), std::string("/no/such/file.png"), std::string("/dev/zero"),
                                  std::filesystem::temp_directory_path().string()}) {
    EXPECT_THROW(BarcodeScanner::Scan(path), ArgumentException) << path;
  }
  EXPECT_THROW(BarcodeScanner::Scan(nullptr), ArgumentNullException);

  // The type comes first.
  for (int type : {-1, 0, 12, 38, 41}) {
    try {
      BarcodeScanner::Scan("/no/such/file.png", static_cast<BarCodeType>(type));
      FAIL() << type;
    } catch (const ArgumentException&) {
      FAIL() << type;
    } catch (const Exception& failure) {
      EXPECT_THAT(failure.Message(), ::testing::HasSubstr(" " + std::to_string(type) + " "));
    }
  }
}

TEST(DecodeText, SpellsTheBytesOfMatrixSymbols) {
  struct Case {
    BarCodeReadType type;
    std::u16string stored, text;
  };
  for (const Case& c :
       {Case{BarCodeReadType::QR, u"\u00E4\u00B8\u00AD", u"\u4E2D"},
        Case{BarCodeReadType::DataMatrix, u"\u00E4\u00B8\u00AD", u"\u4E2D"},
        Case{BarCodeReadType::MacroPdf417, u"\u00E4\u00B8\u00AD", u"\u4E2D"},
        Case{BarCodeReadType::QR, u"\u4E2D", u"\u4E2D"}, Case{BarCodeReadType::QR, u"caf\u00E9", u"caf\u00E9"},
        Case{BarCodeReadType::Code128, u"\u00C3\u00A9", u"\u00C3\u00A9"}}) {
    EXPECT_EQ(DecodeText(ScanResult(c.stored, c.type)), c.text);
  }
}

TEST(BarcodeInfo, ShowsItselfAsText) {
  ScanResult result(u"4006381333931", BarCodeReadType::EAN13);
  EXPECT_THAT(BarcodeInfo(result).Vertexes(), IsEmpty());
  EXPECT_THROW(BarcodeInfo(result).ToString(), IndexOutOfRangeException);
  result.Points = {{1, 2}, {3, 4}, {5, 6}};
  EXPECT_THROW(BarcodeInfo(result).Vertexes(), IndexOutOfRangeException);
  result.Points.push_back({7, -8});

  BarcodeInfo info(result);
  EXPECT_EQ(info.ToString(),
            u"{DataString: 4006381333931, BarCodeReadType: EAN13, "
            u"Vertexes: {X=1,Y=2} {X=3,Y=4} {X=5,Y=6} {X=7,Y=-8}}");
  struct Case {
    int64_t type;
    std::u16string name;
  };
  for (const Case& c : {Case{1, u"Codabar"}, Case{int64_t{1} << 32, u"QR"}, Case{int64_t{1} << 53, u"MicroQR"},
                        Case{int64_t{1} << 54, u"18014398509481984"}, Case{3, u"3"}, Case{0, u"0"}, Case{-1, u"-1"}}) {
    info.BarCodeReadType = static_cast<BarCodeReadType>(c.type);
    EXPECT_NE(info.ToString().find(u"BarCodeReadType: " + c.name + u","), std::u16string::npos) << c.type;
  }
}

}  // namespace
}  // namespace tavix
