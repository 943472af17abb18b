#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "base/rectangle.h"
#include "canvas/geometry_helpers.h"
#include "metafile/common/metafile_mapping.h"

namespace tavix {

inline constexpr float kScreenDpi = 96;

enum class MetafileKind : int32_t {
  None = 0,
  Wmf = 1,
  PlaceableWmf = 2,  // says how large it is
  Emf = 3,
  EmfPlusOnly = 4,
  EmfPlusDual = 5  // the same picture as EMF+ and as plain EMF records
};

// A metafile with its headers read: what it is, how large it is and where its records begin.
class MetafileDocument {
 public:
  // The bytes must outlive the document. Throws ArgumentException, which names the fault, when they are no metafile or
  // its header is damaged.
  explicit MetafileDocument(std::span<const uint8_t> file);

  static MetafileKind GetKind(std::span<const uint8_t> file);

  MetafileKind Kind() const { return kind_; }
  bool IsEmf() const { return kind_ >= MetafileKind::Emf; }
  std::span<const uint8_t> File() const { return file_; }
  uint64_t RecordsStart() const { return records_start_; }

  // What the picture covers, in the pixels of the device it was made for. No side is below 1.
  const Rectangle& Bounds() const { return bounds_; }
  RectangleF GetArea() const { return GeometryHelpers::ToFloats(bounds_); }
  // A plain WMF says nothing of its size: whoever opens it measures what it draws. Until then it counts as large as a
  // screen.
  void SetBounds(const RectangleF& measured);

  // Dots per inch.
  float HorizontalResolution() const { return horizontal_resolution_; }
  float VerticalResolution() const { return vertical_resolution_; }

  // How many objects a WMF holds at a time.
  uint16_t ObjectCount() const { return object_count_; }

  // The coordinates with which the records begin.
  std::unique_ptr<MetafileMapping> CreateMapping() const;

 private:
  void ReadEmfHeader();
  void ReadPlaceableHeader();
  void ReadWmfHeader();
  void StoreBounds(const Rectangle& bounds);

  std::span<const uint8_t> file_;
  MetafileKind kind_;
  uint64_t records_start_ = 0;
  Rectangle bounds_;
  float horizontal_resolution_ = 96;
  float vertical_resolution_ = 96;
  uint16_t object_count_ = 0;
  ReferenceDevice device_;  // of an EMF
};

}  // namespace tavix
