#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "exports/test_call.h"
#include "graphics/formats/bitmap_encoding.h"
#include "readers/common/scan_context.h"
#include "scanner/reader_pipeline.h"
#include "tavix/barcode_scanner.h"
#include "tavix/point.h"

namespace tavix {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

// Takes any dark pixel for a QR code that fills the picture.
class DarkPixelStage : public ReaderStage {
 public:
  void Run(ScanContext& context) override {
    const auto& pixels = context.Gray().Pixels;
    if (std::none_of(pixels.begin(), pixels.end(), [](uint8_t gray) { return gray < 128; })) return;
    ScanResult result(u"\u00C3\u00A9", BarCodeReadType::QR);
    result.Points.assign({{0, 0},
                          {context.GetWidth() - 1, 0},
                          {context.GetWidth() - 1, context.GetHeight() - 1},
                          {0, context.GetHeight() - 1}});
    result.CheckSum = u"7";
    context.GetResults().push_back(result);
  }
};

class ScannerExports : public ::testing::Test {
 protected:
  ScannerExports() {
    ReaderStages() = {{BarCodeReadType::QR, true, CreateStage<DarkPixelStage>}};
    canvas::Bitmap bitmap(40, 30);
    std::fill_n(bitmap.Pixels(), bitmap.ByteCount(), 255);
    white_ = Save("white", BitmapEncoding::ToPngBytes(bitmap));
    bitmap.SetColor(20, 10, 0xFF000000);
    picture_ = BitmapEncoding::ToPngBytes(bitmap);
    barcode_ = Save("barcode", picture_);
  }
  ~ScannerExports() override {
    ReaderStages() = stages_;
    for (const std::string& path : {white_, barcode_}) std::filesystem::remove(path);
  }

  static std::string Save(const std::string& name, const std::vector<uint8_t>& bytes) {
    std::string path = std::filesystem::temp_directory_path() / ("tavix_" + name + std::to_string(::getpid()));
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return path;
  }

  std::vector<ReaderStageRow> stages_ = ReaderStages();
  std::vector<uint8_t> picture_;
  std::string white_;
  std::string barcode_;
};

TEST_F(ScannerExports, GiveTheTextsOfFilesAndStreams) {
  const char* path = barcode_.c_str();
  EXPECT_THAT(TakeTexts(BarcodeScanner_Scan(path, 24, NoError())), ElementsAre("é"));
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanF(path, NoError())), ElementsAre("é"));
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanFI(path, 1, NoError())), ElementsAre("é7"));
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanFBI(path, 24, 1, NoError())), ElementsAre("é7"));
  EXPECT_EQ(Take(BarcodeScanner_ScanOne(path, NoError())), "é");
  EXPECT_EQ(Take(BarcodeScanner_ScanOneFI(path, 1, NoError())), "é7");
  EXPECT_EQ(Take(BarcodeScanner_ScanOneFBI(path, 24, 0, NoError())), "é");

  TavixHandle stream = Tavix_CreateStream(picture_.data(), static_cast<int32_t>(picture_.size()));
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanS(stream, NoError())), ElementsAre("é"));
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanSI(stream, 1, NoError())), ElementsAre("é7"));
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanSBI(stream, 24, 0, NoError())), ElementsAre("é"));
  EXPECT_EQ(Take(BarcodeScanner_ScanOneS(stream, NoError())), "é");
  EXPECT_EQ(Take(BarcodeScanner_ScanOneSI(stream, 1, NoError())), "é7");
  EXPECT_EQ(Take(BarcodeScanner_ScanOneSBI(stream, 24, 1, NoError())), "é7");
  Tavix_FreeHandle(stream);
}

TEST_F(ScannerExports, GiveTypeAndCornersOfABarcode) {
  IntPtrArray infos = BarcodeScanner_ScanInfoFB(barcode_.c_str(), 0, NoError());
  ASSERT_EQ(infos.count, 1);
  TavixHandle info = infos.slots[0];
  EXPECT_EQ(Take(BarcodeInfo_get_DataString(info, NoError())), "Ã©");
  EXPECT_EQ(BarcodeInfo_get_BarCodeReadType(info, NoError()), 4294967296);
  EXPECT_EQ(Take(BarcodeInfo_checkSum(info, NoError())), "7");
  EXPECT_THAT(Take(BarcodeInfo_ToString(info, NoError())), HasSubstr("QR"));

  IntPtrArray corners = BarcodeInfo_get_Vertexes(info, NoError());
  ASSERT_EQ(corners.count, 4);
  EXPECT_EQ(Take(Point_ToString(corners.slots[0], NoError())), "{X=0,Y=0}");
  EXPECT_EQ(Take(Point_ToString(corners.slots[2], NoError())), "{X=39,Y=29}");

  BarcodeInfo_set_DataString(info, "new", NoError());
  BarcodeInfo_set_BarCodeReadType(info, -512, NoError());
  EXPECT_EQ(Take(BarcodeInfo_get_DataString(info, NoError())), "new");
  EXPECT_EQ(BarcodeInfo_get_BarCodeReadType(info, NoError()), -512);
}

TEST_F(ScannerExports, TellNoBarcodeFromNoPicture) {
  const char* path = white_.c_str();
  EXPECT_THAT(TakeTexts(BarcodeScanner_ScanF(path, NoError())), IsEmpty());
  EXPECT_EQ(Take(BarcodeScanner_ScanOne(path, NoError())), "");
  IntPtrArray infos = BarcodeScanner_ScanInfo(path, NoError());
  EXPECT_EQ(infos.count, 0);
  EXPECT_EQ(infos.slots[0], 0u);

  EXPECT_THAT(FailureOf([](char** error) { BarcodeScanner_ScanF(__FILE__, error); }),
              HasSubstr("BarcodeScanner_ScanF"));
  EXPECT_NE(FailureOf([](char** error) { BarcodeScanner_ScanF(nullptr, error); }), "");
  EXPECT_NE(FailureOf([](char** error) { BarcodeScanner_ScanS(0, error); }), "");
  EXPECT_NE(FailureOf([&](char** error) { BarcodeScanner_Scan(path, 0, error); }), "");
  EXPECT_NE(FailureOf([](char** error) { BarcodeInfo_get_Vertexes(0, error); }), "");
}

}  // namespace
}  // namespace tavix
