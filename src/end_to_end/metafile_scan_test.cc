// One Code 128 and one QR Code, stored in every way in which metafiles hold barcodes, and scanned.

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "base/exception.h"
#include "fonts/font_collection.h"
#include "generator/symbology_factory.h"
#include "metafile/emf_plus_test_helpers.h"
#include "metafile/metafile_importer.h"
#include "metafile/metafile_test_helpers.h"
#include "scanner/scan_engine.h"
#include "scanner/scan_image_loader.h"

namespace tavix {
namespace {

constexpr int kDrawnModule = 3;
constexpr int kQuietZone = 10;  // modules

// A symbol with its quiet zone: rows of modules, '1' for dark.
using Modules = std::vector<std::string>;

Modules DrawModules(SymbologyType type, const std::u16string& text) {
  GeneratorContext context;
  context.SymbologyFlag = type;
  context.Data = text;
  std::string pattern = SymbologyFactory::Create(context)->Encode(text);
  Modules rows(1);
  for (char element : pattern) {
    if (element == '\n') {
      rows.emplace_back();
    } else if (element != '\r') {
      rows.back() += element;
    }
  }
  if (rows.back().empty()) rows.pop_back();
  if (rows.size() == 1) rows.assign(30, rows.front());

  std::string side(kQuietZone, '0');
  for (std::string& row : rows) row = side + row + side;
  Modules margin(kQuietZone, std::string(rows.front().size(), '0'));
  rows.insert(rows.begin(), margin.begin(), margin.end());
  rows.insert(rows.end(), margin.begin(), margin.end());
  return rows;
}

Modules PutAbove(Modules upper, const Modules& lower) {
  upper.insert(upper.end(), lower.begin(), lower.end());
  for (std::string& row : upper) row.resize(std::max(upper.front().size(), lower.front().size()), '0');
  return upper;
}

// Calls with the left, top, right and bottom edge of every run of dark modules, in units.
void ForEachBar(const Modules& rows, const std::function<void(int, int, int, int)>& draw) {
  for (size_t y = 0; y < rows.size(); ++y) {
    for (size_t x = 0; x < rows[y].size(); ++x) {
      size_t start = x;
      while (x < rows[y].size() && rows[y][x] == '1') ++x;
      if (x > start) {
        draw(static_cast<int>(start) * kDrawnModule, static_cast<int>(y) * kDrawnModule,
             static_cast<int>(x) * kDrawnModule, static_cast<int>(y + 1) * kDrawnModule);
      }
    }
  }
}

int WidthOf(const Modules& rows) { return static_cast<int>(rows.front().size()) * kDrawnModule; }
int HeightOf(const Modules& rows) { return static_cast<int>(rows.size()) * kDrawnModule; }

constexpr int kNullPen = static_cast<int>(0x80000008);
constexpr int kBlackBrush = static_cast<int>(0x80000004);
constexpr int kNullBrush = static_cast<int>(0x80000005);

void UseBlackBrush(EmfWriter& emf) {
  emf.Add(EmfRecordType::SelectObject, kNullPen).Add(EmfRecordType::SelectObject, kBlackBrush);
}

void UseBlackBrush(WmfWriter& wmf) {
  constexpr int16_t kNoLine = 5;
  wmf.Add(WmfRecordType::CreatePen, kNoLine, 0, 0).Add(WmfRecordType::SelectObject, int16_t{0});
  wmf.Add(WmfRecordType::CreateBrush, int16_t{0}, 0, int16_t{0}).Add(WmfRecordType::SelectObject, int16_t{1});
}

struct Way {
  const char* Name;
  std::function<Bytes(const Modules&)> Store;
};

Bytes EmfBlt(const Modules& rows, EmfRecordType type, const Bytes& operation) {
  TestDib dib(rows, 24);
  int width = WidthOf(rows), height = HeightOf(rows);
  auto columns = static_cast<int>(rows.front().size());
  auto lines = static_cast<int>(rows.size());
  Bytes identity = Pack(1.f, 0.f, 0.f, 1.f, 0.f, 0.f);
  return EmfWriter(width, height)
      .Add(type, NoBounds(), 0, 0, width, height, operation, 0, 0, identity, 0, 0, 0, static_cast<int>(dib.Info.size()),
           0, static_cast<int>(dib.Pixels.size()), columns, lines, dib.Info, dib.Pixels)
      .Finish();
}

Bytes WmfRectangles(const Modules& rows, bool is_placeable) {
  WmfWriter wmf;
  if (!is_placeable) wmf.Add(WmfRecordType::SetWindowExtent, PackWords(HeightOf(rows), WidthOf(rows)));
  UseBlackBrush(wmf);
  ForEachBar(rows, [&](int left, int top, int right, int bottom) {
    wmf.Add(WmfRecordType::Rectangle, PackWords(bottom, right, top, left));
  });
  return is_placeable ? wmf.FinishPlaceable(0, 0, WidthOf(rows), HeightOf(rows)) : wmf.Finish();
}

Bytes WmfStretchDib(const Modules& rows, int16_t bits, bool is_placeable) {
  TestDib dib(rows, bits);
  constexpr int kSourceCopy = 0xCC0020;
  WmfWriter wmf;
  wmf.Add(WmfRecordType::StretchDib, kSourceCopy, int16_t{0}, PackWords(rows.size(), rows.front().size(), 0, 0),
          PackWords(HeightOf(rows), WidthOf(rows), 0, 0), dib.Info, dib.Pixels);
  return is_placeable ? wmf.FinishPlaceable(0, 0, WidthOf(rows), HeightOf(rows)) : wmf.Finish();
}

Bytes EmfRectangles(const Modules& rows, EmfWriter emf) {
  UseBlackBrush(emf);
  ForEachBar(rows, [&](int left, int top, int right, int bottom) {
    emf.Add(EmfRecordType::Rectangle, left, top, right, bottom);
  });
  return emf.Finish();
}

// --- EMF+

using Plus = EmfPlusRecordType;

constexpr uint32_t kBlack = 0xFF000000, kVersion = EmfPlusWriter::kVersion;
constexpr int kPixel = 2;  // a unit

Bytes Finish(EmfPlusWriter& records, const Modules& rows) { return records.Finish(WidthOf(rows), HeightOf(rows)); }

// An image object as large as the symbol has modules, drawn as large as the picture.
Bytes EmfPlusImageOf(const Modules& rows, const Bytes& image) {
  const auto width = static_cast<float>(rows.front().size()), height = static_cast<float>(rows.size());
  EmfPlusWriter records;
  records.AddObject(EmfPlusObjectType::Image, 1, kVersion, image);
  records.Add(Plus::DrawImage, 1, 0, kPixel, 0.f, 0.f, width, height, 0.f, 0.f, width * kDrawnModule,
              height * kDrawnModule);
  return Finish(records, rows);
}

// Texts in a font whose letters are modules: the solid block that fills the whole place of a letter.
struct BlockFont {
  static constexpr char16_t kBlock = u'\u2588';
  static constexpr float kSize = 100;
  static constexpr int kId = 1;

  BlockFont() {
    const std::u16string family = u"DejaVu Sans Mono";
    const ScaledFont font(kSize, 0, FontCollection::GetInstance().GetFontOrFallback(family, 0));
    const GlyphOutline& block = font.Face().GetOutline(kBlock);
    const float scale = kSize / static_cast<float>(font.Face().UnitsPerEm);
    Width = static_cast<float>(font.Face().GetAdvance(kBlock)) * scale;
    Height = (block.Top - block.Bottom) * scale;
    Top = block.Top * scale;
    Ascent = font.GetLineMetrics().Ascent;
    Object = Pack(kVersion, kSize, kPixel, 0, 0, static_cast<int>(family.size()));
    for (char16_t unit : family) Append(Object, Pack(unit));
  }

  // Makes the blocks as large as modules.
  Bytes Matrix() const { return Pack(kDrawnModule / Width, 0.f, 0.f, kDrawnModule / Height, 0.f, 0.f); }

  float Width, Height;  // of a block
  float Top, Ascent;    // above the baseline
  Bytes Object;
};

const Way kWays[] = {
    {"EMF, region of rectangles",
     [](const Modules& rows) {
       Bytes rectangles;
       int count = 0;
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         rectangles = Pack(rectangles, left, top, right, bottom);
         ++count;
       });
       return EmfWriter(WidthOf(rows), HeightOf(rows))
           .Add(EmfRecordType::FillRegion, NoBounds(), 32 + 16 * count, kBlackBrush, 32, 1, count, 16 * count, 0, 0,
                WidthOf(rows), HeightOf(rows), rectangles)
           .Finish();
     }},
    {"EMF, rectangles",
     [](const Modules& rows) { return EmfRectangles(rows, EmfWriter(WidthOf(rows), HeightOf(rows))); }},
    {"EMF, polygons with 16 bits",
     [](const Modules& rows) {
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       UseBlackBrush(emf);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         emf.Add(EmfRecordType::Polygon16, NoBounds(), 4,
                 PackWords(left, top, right, top, right, bottom, left, bottom));
       });
       return emf.Finish();
     }},
    {"EMF, one path",
     [](const Modules& rows) {
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       emf.Add(EmfRecordType::SelectObject, kBlackBrush).Add(EmfRecordType::BeginPath);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         emf.Add(EmfRecordType::MoveTo, left, top)
             .Add(EmfRecordType::LineTo, right, top)
             .Add(EmfRecordType::LineTo, right, bottom)
             .Add(EmfRecordType::LineTo, left, bottom)
             .Add(EmfRecordType::CloseFigure);
       });
       return emf.Add(EmfRecordType::EndPath).Add(EmfRecordType::FillPath, NoBounds()).Finish();
     }},
    {"EMF, thick lines",
     [](const Modules& rows) {
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       constexpr int kSolidLineWithFlatEnds = 0x200;
       emf.Add(EmfRecordType::CreateExtendedPen, 1, 0, 0, 0, 0, kSolidLineWithFlatEnds, kDrawnModule, 0, 0, 0, 0);
       emf.Add(EmfRecordType::SelectObject, 1);
       // The line runs through the middle of the row, which is a whole number in units of half a pixel.
       emf.Add(EmfRecordType::SetMapMode, 8).Add(EmfRecordType::SetWindowExtent, 2, 2);
       emf.Add(EmfRecordType::CreateExtendedPen, 2, 0, 0, 0, 0, kSolidLineWithFlatEnds, 2 * kDrawnModule, 0, 0, 0, 0);
       emf.Add(EmfRecordType::SelectObject, 2);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         emf.Add(EmfRecordType::MoveTo, 2 * left, top + bottom).Add(EmfRecordType::LineTo, 2 * right, top + bottom);
       });
       return emf.Finish();
     }},
    {"EMF, single pixels",
     [](const Modules& rows) {
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         for (int y = top; y < bottom; ++y) {
           for (int x = left; x < right; ++x) emf.Add(EmfRecordType::SetPixel, x, y, 0);
         }
       });
       return emf.Finish();
     }},
    {"EMF, areas filled with the brush",
     [](const Modules& rows) {
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       UseBlackBrush(emf);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         emf.Add(EmfRecordType::BitBlt, NoBounds(), left, top, right - left, bottom - top, 0xF00021, Bytes(56));
       });
       return emf.Finish();
     }},
    {"EMF, opaque texts without letters",
     [](const Modules& rows) {
       constexpr int kOpaque = 2;
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       emf.Add(EmfRecordType::SetBackgroundColor, 0).Add(EmfRecordType::SelectObject, kNullBrush);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         emf.Add(EmfRecordType::TextOutW, NoBounds(), 1, 1.f, 1.f, 0, 0, 0, 76, kOpaque, left, top, right, bottom, 0);
       });
       return emf.Finish();
     }},
    {"EMF, StretchDIBits with 1 bit",
     [](const Modules& rows) {
       TestDib dib(rows, 1);
       constexpr int kSourceCopy = 0xCC0020;
       return EmfWriter(WidthOf(rows), HeightOf(rows))
           .Add(EmfRecordType::StretchDibits, NoBounds(), 0, 0, 0, 0, static_cast<int>(rows.front().size()),
                static_cast<int>(rows.size()), 80, static_cast<int>(dib.Info.size()), 0,
                static_cast<int>(dib.Pixels.size()), 0, kSourceCopy, WidthOf(rows), HeightOf(rows), dib.Info,
                dib.Pixels)
           .Finish();
     }},
    {"EMF, StretchBlt", [](const Modules& rows) { return EmfBlt(rows, EmfRecordType::StretchBlt, Pack(0xCC0020)); }},
    {"EMF, StretchBlt combined with white paper",
     [](const Modules& rows) { return EmfBlt(rows, EmfRecordType::StretchBlt, Pack(0x8800C6)); }},
    {"EMF, AlphaBlend", [](const Modules& rows) { return EmfBlt(rows, EmfRecordType::AlphaBlend, Pack(0x00FF0000)); }},
    {"WMF, rectangles", [](const Modules& rows) { return WmfRectangles(rows, false); }},
    {"placeable WMF, rectangles", [](const Modules& rows) { return WmfRectangles(rows, true); }},
    {"WMF, areas filled with the brush",
     [](const Modules& rows) {
       WmfWriter wmf;
       wmf.Add(WmfRecordType::SetWindowExtent, PackWords(HeightOf(rows), WidthOf(rows)));
       UseBlackBrush(wmf);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         wmf.Add(WmfRecordType::PatternBlt, 0xF00021, PackWords(bottom - top, right - left, top, left));
       });
       return wmf.Finish();
     }},
    {"WMF, StretchDIB", [](const Modules& rows) { return WmfStretchDib(rows, 24, false); }},
    {"placeable WMF, StretchDIB with 1 bit", [](const Modules& rows) { return WmfStretchDib(rows, 1, true); }},
    {"EMF+, rectangles",
     [](const Modules& rows) {
       Bytes rectangles;
       int count = 0;
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         Append(rectangles, PackWords(left, top, right - left, bottom - top));
         ++count;
       });
       EmfPlusWriter records;
       records.Add(Plus::FillRects, kIsColor | kShortCoordinates, kBlack, count, rectangles);
       return Finish(records, rows);
     }},
    {"EMF+, one path",
     [](const Modules& rows) {
       std::vector<PointF> points;
       Bytes types;
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         for (auto [x, y] : {std::pair{left, top}, {right, top}, {right, bottom}, {left, bottom}}) {
           points.push_back({static_cast<float>(x), static_cast<float>(y)});
         }
         Append(types, {0, 1, 1, 0x81});
       });
       EmfPlusWriter records;
       records.AddObject(EmfPlusObjectType::Path, 1, EmfPlusPath(points, types));
       records.Add(Plus::FillPath, kIsColor | 1, kBlack);
       return Finish(records, rows);
     }},
    {"EMF+, region of rectangles",
     [](const Modules& rows) {
       constexpr int kOr = 2, kRectangle = 0x10000000, kEmpty = 0x10000002;
       Bytes tree;
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         Append(tree, Pack(kOr, kRectangle, static_cast<float>(left), static_cast<float>(top),
                           static_cast<float>(right - left), static_cast<float>(bottom - top)));
       });
       EmfPlusWriter records;
       records.AddObject(EmfPlusObjectType::Region, 1, kVersion, 0, tree, kEmpty).AddSolidBrush(2, kBlack);
       records.Add(Plus::FillRegion, 1, 2);
       return Finish(records, rows);
     }},
    {"EMF+, thick lines",
     [](const Modules& rows) {
       EmfPlusWriter records;
       records.AddPen(1, 1, kBlack).Add(Plus::ScaleWorldTransform, 0, float{kDrawnModule}, float{kDrawnModule});
       ForEachBar(rows, [&](int left, int top, int right, int) {
         const float y = static_cast<float>(top) / kDrawnModule + 0.5f;
         records.Add(Plus::DrawLines, 1, 2, static_cast<float>(left) / kDrawnModule, y,
                     static_cast<float>(right) / kDrawnModule, y);
       });
       return Finish(records, rows);
     }},
    {"EMF+, single pixels",
     [](const Modules& rows) {
       EmfPlusWriter records;
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         for (int y = top; y < bottom; ++y) {
           for (int x = left; x < right; ++x) {
             records.Add(Plus::FillRects, kIsColor | kShortCoordinates, kBlack, 1, PackWords(x, y, 1, 1));
           }
         }
       });
       return Finish(records, rows);
     }},
    {"EMF+, pixels with 1 bit",
     [](const Modules& rows) {
       constexpr int kBitmap = 1, kOneBit = 0x30101, kPixels = 0, kWhiteAndBlack = 2;
       const size_t stride = (rows.front().size() + 31) / 32 * 4;
       Bytes pixels(rows.size() * stride);
       for (size_t y = 0; y < rows.size(); ++y) {
         for (size_t x = 0; x < rows[y].size(); ++x) {
           pixels[y * stride + x / 8] |= static_cast<uint8_t>((rows[y][x] == '1') << (7 - x % 8));
         }
       }
       return EmfPlusImageOf(
           rows, Pack(kBitmap, static_cast<int>(rows.front().size()), static_cast<int>(rows.size()),
                      static_cast<int>(stride), kOneBit, kPixels, 0, kWhiteAndBlack, 0xFFFFFFFF, kBlack, pixels));
     }},
    {"EMF+, an image file",
     [](const Modules& rows) {
       constexpr int kBitmap = 1, kFile = 1;
       TestDib dib(rows, 24);
       return EmfPlusImageOf(rows, Pack(kBitmap, Bytes(16), kFile, 'B', 'M', 0, 0, 54, dib.Info, dib.Pixels));
     }},
    {"EMF+, a metafile in the metafile",
     [](const Modules& rows) {
       constexpr int kMetafile = 2, kEmf = 3;
       Bytes inner = EmfRectangles(rows, EmfWriter(WidthOf(rows), HeightOf(rows)));
       const auto width = static_cast<float>(WidthOf(rows)), height = static_cast<float>(HeightOf(rows));
       EmfPlusWriter records;
       records.AddObject(EmfPlusObjectType::Image, 1, kVersion, kMetafile, kEmf, static_cast<int>(inner.size()), inner);
       records.Add(Plus::DrawImagePoints, 1, 0, kPixel, 0.f, 0.f, width, height, 3, 0.f, 0.f, width, 0.f, 0.f, height);
       return Finish(records, rows);
     }},
    {"EMF+, letters with a place for each",
     [](const Modules& rows) {
       constexpr int kHasCharacters = 1, kHasMatrix = 1;
       BlockFont font;
       EmfPlusWriter records;
       records.AddObject(EmfPlusObjectType::Font, BlockFont::kId, font.Object);
       for (size_t y = 0; y < rows.size(); ++y) {
         Bytes letters, places;
         int count = 0;
         for (size_t x = 0; x < rows[y].size(); ++x) {
           if (rows[y][x] != '1') continue;
           Append(letters, Pack(BlockFont::kBlock));
           Append(places, Pack(static_cast<float>(x * kDrawnModule),
                               (static_cast<float>(y) + font.Top / font.Height) * float{kDrawnModule}));
           ++count;
         }
         records.Add(Plus::DrawDriverString, kIsColor | BlockFont::kId, kBlack, kHasCharacters, kHasMatrix, count,
                     letters, places, font.Matrix());
       }
       return Finish(records, rows);
     }},
    {"EMF+, lines of text",
     [](const Modules& rows) {
       constexpr int kFormat = 2, kNoWrapNoClip = 0x5000;
       BlockFont font;
       EmfPlusWriter records;
       records.AddObject(EmfPlusObjectType::Font, BlockFont::kId, font.Object);
       records.AddObject(EmfPlusObjectType::StringFormat, kFormat, kVersion, kNoWrapNoClip, Bytes(28), 0.f, 0.f, 1.f,
                         0);
       records.Add(Plus::SetWorldTransform, 0, font.Matrix());
       for (size_t y = 0; y < rows.size(); ++y) {
         const size_t first = rows[y].find('1');
         if (first == std::string::npos) continue;
         Bytes letters;
         for (char module : rows[y].substr(first)) Append(letters, Pack(module == '1' ? BlockFont::kBlock : u' '));
         const float top = static_cast<float>(y) * font.Height + font.Top - font.Ascent;
         records.Add(Plus::DrawString, kIsColor | BlockFont::kId, kBlack, kFormat, static_cast<int>(letters.size() / 2),
                     static_cast<float>(first) * font.Width, top, 0.f, 0.f, letters);
       }
       return Finish(records, rows);
     }},
    {"EMF+ with a section of plain records",
     [](const Modules& rows) {
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       EmfPlusWriter records(EmfPlusWriter::kDual);
       records.Add(Plus::GetDC, 0).MoveTo(emf);
       UseBlackBrush(emf);
       ForEachBar(rows, [&](int left, int top, int right, int bottom) {
         emf.Add(EmfRecordType::Rectangle, left, top, right, bottom);
       });
       records.Add(Plus::EndOfFile, 0).MoveTo(emf);
       return emf.Finish();
     }},
    {"damaged EMF+, and the same as plain records",
     [](const Modules& rows) {
       constexpr int kUnknownBrush = 99;
       EmfWriter emf(WidthOf(rows), HeightOf(rows));
       EmfPlusWriter records(EmfPlusWriter::kDual);
       records.Add(Plus::Clear, 0, kBlack).AddObject(EmfPlusObjectType::Brush, 1, kVersion, kUnknownBrush).MoveTo(emf);
       return EmfRectangles(rows, emf);
     }},
};

TEST(MetafileScan, ReadsEveryWayToStoreABarcode) {
  RegisterMetafiles();
  const std::u16string linear_text = u"Metafile 128", matrix_text = u"https://example.org/42";
  const Modules linear = DrawModules(SymbologyType::Code128, linear_text),
                matrix = DrawModules(SymbologyType::QR, matrix_text);
  const Modules both = PutAbove(linear, matrix);
  for (const Way& way : kWays) {
    SCOPED_TRACE(way.Name);
    std::vector<ScanResult> found =
        ScanPicture(LoadScanImage(way.Store(both)), BarCodeReadType::Code128 | BarCodeReadType::QR);
    ASSERT_EQ(found.size(), 2u);
    for (const ScanResult& result : found) {
      bool is_linear = result.ReadType == BarCodeReadType::Code128;
      EXPECT_EQ(result.GetText(), is_linear ? linear_text : matrix_text);
      // The corners are those of the picture at its own size.
      const Modules& symbol = is_linear ? linear : matrix;
      int top = is_linear ? 0 : HeightOf(linear), margin = kQuietZone * kDrawnModule;
      ASSERT_EQ(result.Points.size(), 4u);
      const Point corner = result.Points[0], opposite = result.Points[2];
      EXPECT_NEAR(corner.X, margin, kDrawnModule);
      EXPECT_NEAR(corner.Y, top + margin, kDrawnModule);
      EXPECT_NEAR(opposite.X, WidthOf(symbol) - margin, kDrawnModule);
      EXPECT_NEAR(opposite.Y, top + HeightOf(symbol) - margin, kDrawnModule);
    }
  }
}

TEST(MetafileScan, TellsWhyAFileCannotBeRead) {
  RegisterMetafiles();
  auto failure_of = [](const Bytes& file) -> std::string {
    try {
      ScanPicture(LoadScanImage(file), BarCodeReadType::Code128);
      return "(none)";
    } catch (const ArgumentException& failure) {
      return failure.Message();
    }
  };
  EXPECT_EQ(failure_of(EmfWriter(40, 40).Add(EmfRecordType::SetPolygonFillMode, 7).Finish()), "(none)");
  EXPECT_EQ(failure_of(EmfWriter(40, 40)
                           .Add(EmfRecordType::SetPolygonFillMode, 7)
                           .Add(EmfRecordType::Rectangle, 0, 0, 9, 9)
                           .Finish()),
            "The EMF image cannot be read. The metafile fills polygons in the unknown mode 7.");
  Bytes wmf = WmfWriter().FinishPlaceable(0, 0, 10, 10);
  wmf[12] = 11;
  EXPECT_EQ(failure_of(wmf), "The WMF image cannot be read: the checksum of its header is wrong.");
}

}  // namespace
}  // namespace tavix
