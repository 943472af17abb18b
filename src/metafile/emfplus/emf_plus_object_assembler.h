#pragma once

#include <cstdint>
#include <vector>

#include "metafile/emfplus/emf_plus_object_reader.h"
#include "metafile/emfplus/emf_plus_record.h"

namespace tavix {

// Reads the objects of object records. Large ones arrive in pieces, a record each; until such an object is complete,
// every object record is taken for its next piece.
class EmfPlusObjectAssembler {
 public:
  // An object that is complete comes into the table; one of a type that is not known leaves the table as it is.
  void PlayRecord(const EmfPlusRecord& record, const EmfPlusUnits& units, EmfPlusObjectTable& objects,
                  PlaybackContext& context);

 private:
  bool IsCollecting() const { return total_size_ != 0; }

  uint16_t flags_ = 0;  // of the first piece
  uint32_t total_size_ = 0;
  std::vector<uint8_t> pieces_;
};

}  // namespace tavix
