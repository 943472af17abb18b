#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "metafile/common/gdi_object.h"

namespace tavix {

// The objects that records have created, by their numbers.
class GdiObjectTable {
 public:
  using Object = std::shared_ptr<const GdiObject>;

  // For an EMF, whose records say the number of each object. Brushes, pens and fonts that every program has are there
  // already, from 0x80000000 on.
  GdiObjectTable();
  // For a WMF, which has that many places at first.
  explicit GdiObjectTable(uint16_t places) : place_count_(places) {}

  // Null when there is none of that number.
  Object Find(uint32_t number) const;
  // The same for one class of objects. Null also for an object of another class.
  template <class Kind>
  std::shared_ptr<const Kind> Find(uint32_t number) const {
    return std::dynamic_pointer_cast<const Kind>(Find(number));
  }

  // Replaces what has the number.
  void Store(uint32_t number, Object object) { objects_[number] = std::move(object); }
  // Takes the lowest free place. Throws InvalidOperationException when all places are taken.
  void StoreInFreePlace(Object object);

  // Objects that every program has stay.
  void Remove(uint32_t number);

 private:
  std::map<uint32_t, Object> objects_;  // places that were freed hold null
  // Of a WMF: places without a gap from 0 on, the first that was never taken, and those that were freed.
  uint32_t place_count_ = 0;
  uint32_t next_place_ = 0;
  std::set<uint32_t> free_places_;
};

}  // namespace tavix
