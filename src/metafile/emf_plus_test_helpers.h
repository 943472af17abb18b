#pragma once

#include <cstdint>

#include "metafile/emfplus/emf_plus_object_reader.h"
#include "metafile/emfplus/emf_plus_record.h"
#include "metafile/metafile_test_helpers.h"

// Writers of small EMF+ files, for tests.

namespace tavix {

constexpr uint16_t kIsColor = 0x8000;  // in the flags of filling records: a color follows, not the number of a brush

// Collects EMF+ records, of which the first says what kind of file it is.
class EmfPlusWriter {
 public:
  enum Kind : uint16_t { kOnly = 0, kDual = 1 };

  explicit EmfPlusWriter(Kind kind = kOnly, int dots_per_inch = 96) {
    Add(EmfPlusRecordType::Header, kind, 0xDBC01002, 1, dots_per_inch, dots_per_inch);
  }

  template <class... Fields>
  EmfPlusWriter& Add(EmfPlusRecordType type, int flags, const Fields&... fields) {
    Bytes data = Pack(fields...);
    const auto size = static_cast<uint32_t>(data.size());
    data.resize((data.size() + 3) / 4 * 4);
    Append(records_, Pack(type, static_cast<uint16_t>(flags), static_cast<uint32_t>(data.size() + 12), size, data));
    return *this;
  }
  template <class... Fields>
  EmfPlusWriter& AddObject(EmfPlusObjectType type, int id, const Fields&... fields) {
    return Add(EmfPlusRecordType::Object, static_cast<int>(type) << 8 | id, fields...);
  }
  EmfPlusWriter& AddSolidBrush(int id, uint32_t color) {
    return AddObject(EmfPlusObjectType::Brush, id, kVersion, 0, color);
  }
  // With flat ends.
  EmfPlusWriter& AddPen(int id, float width, uint32_t color) {
    return AddObject(EmfPlusObjectType::Pen, id, kVersion, 0, 0, 0, width, kVersion, 0, color);
  }

  // Moves the records so far into a comment of an EMF.
  void MoveTo(EmfWriter& emf) {
    emf.AddRecord(70, Pack(static_cast<uint32_t>(records_.size() + 4), 0x2B464D45, records_));
    records_.clear();
  }
  Bytes Finish(int width, int height) {
    EmfWriter emf(width, height);
    MoveTo(emf);
    return emf.Finish();
  }

  static constexpr uint32_t kVersion = 0xDBC01002;

 private:
  Bytes records_;
};

// The data of a path: its points as floats and a type for each.
inline Bytes EmfPlusPath(const std::vector<PointF>& points, const Bytes& types) {
  Bytes path = Pack(EmfPlusWriter::kVersion, static_cast<int>(points.size()), 0);
  for (PointF point : points) Append(path, Pack(point));
  Append(path, types);
  path.resize((path.size() + 3) / 4 * 4);
  return path;
}

}  // namespace tavix
