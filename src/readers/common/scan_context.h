#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/rectangle.h"
#include "imaging/gray_image.h"
#include "imaging/image_pyramid.h"
#include "readers/common/reader_set.h"
#include "readers/common/scan_image.h"
#include "readers/common/scan_result.h"
#include "symbology/bar_code_read_type.h"

namespace tavix {

// How readers are to work. Every scan of a caller runs with the values that stand here.
struct ScanSettings {
  int32_t TimeLimit = 0;  // milliseconds; 0 for none
  // 0: check characters that a symbology always has are tested. 1: optional ones too. 2: none.
  int32_t CheckCharacterMode = 0;
  int32_t CustomerInfoMode = 2;  // how the customer field of Australia Post symbols is read
  bool OmitFnc1 = false;         // true: a separating FNC1 leaves nothing in a text
  int32_t Rotation = 0;          // by which the picture is turned before it is read; see RotateInFrame

  // QR Code.
  bool AllowUncorrected = false;
};

// All that the stages of one scan share: the picture, what is looked for, and the results so far. A scan runs on one
// thread.
class ScanContext {
 public:
  ScanContext(ScanImage image, BarCodeReadType types, const ScanSettings& settings = {});
  ScanContext(const ScanContext&) = delete;
  ScanContext& operator=(const ScanContext&) = delete;

  // The scanned picture, which nobody writes to: its rows, columns and their thresholds are cheap to ask for again.
  const GrayImage& Gray() const { return image_.Gray; }
  // The picture and its reduced copies, in gray and in black and white, made once for all stages.
  const ImagePyramid& Levels() const { return levels_; }
  int32_t GetWidth() const { return image_.Gray.Width; }
  int32_t GetHeight() const { return image_.Gray.Height; }
  Rectangle GetBounds() const { return {0, 0, GetWidth(), GetHeight()}; }
  // Dots per inch as the file states them: any positive value.
  float GetHorizontalResolution() const { return image_.HorizontalResolution; }
  float GetVerticalResolution() const { return image_.VerticalResolution; }

  // 255 outside the picture. For single pixels; loops walk the rows of Gray().
  uint8_t GetPixel(int x, int y) const { return image_.Gray.GetPixelOrWhite(x, y); }
  // Between pixels, bilinear.
  float SamplePixel(float x, float y) const;
  // The threshold that parts dark from light best in a rectangle, which may reach outside the picture: a pixel below it
  // is dark.
  int GetRectThreshold(const Rectangle& rectangle) const;

  BarCodeReadType GetReadTypeMask() const { return types_; }
  int32_t GetCheckCharacterMode() const { return settings_.CheckCharacterMode; }
  int32_t GetCustomerInfoMode() const { return settings_.CustomerInfoMode; }
  bool GetOmitFnc1() const { return settings_.OmitFnc1; }
  const ScanSettings& GetSettings() const { return settings_; }
  // Long passes ask between their steps and end early, keeping what they have.
  bool IsTimeUp() const { return deadline_ && std::chrono::steady_clock::now() >= *deadline_; }

  // The readers of the requested linear types. When it is empty there is no use in looking for scan lines.
  ReaderSet& GetReaderSet() { return readers_; }

  // Stages append what they find.
  std::vector<ScanResult>& GetResults() { return results_; }
  const std::vector<ScanResult>& GetResults() const { return results_; }

 private:
  ScanImage image_;
  ImagePyramid levels_;
  BarCodeReadType types_;
  ScanSettings settings_;
  std::optional<std::chrono::steady_clock::time_point> deadline_;
  ReaderSet readers_;
  std::vector<ScanResult> results_;
};

}  // namespace tavix
