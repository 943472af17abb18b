#include "metafile/common/gdi_object_table.h"

#include <algorithm>
#include <string>
#include <utility>

#include "base/exception.h"
#include "metafile/common/gdi_brush.h"
#include "metafile/common/gdi_font.h"
#include "metafile/common/gdi_pen.h"

namespace tavix {
namespace {

constexpr uint32_t kFirstStockObject = 0x80000000;

std::vector<GdiObjectTable::Object> MakeStockObjects() {
  auto brush = [](uint32_t argb) { return std::make_shared<GdiBrush>(DrawingColor{argb}); };
  auto pen = [](DrawingColor color) { return std::make_shared<GdiPen>(color); };
  auto font = [](const char16_t* family) { return std::make_shared<GdiFont>(family); };
  auto placeholder = std::make_shared<GdiPlaceholder>();
  return {brush(0xFFFFFFFF),
          brush(0xFFC0C0C0),
          brush(0xFF808080),
          brush(0xFF404040),
          brush(0xFF000000),
          brush(0),
          pen(DrawingColor::White),
          pen(DrawingColor::Black),
          pen(DrawingColor::Empty),
          pen(DrawingColor::Empty),  // a number that means nothing
          font(u"Courier New"),      // of the console
          font(u"Courier New"),
          font(u"Arial"),
          font(u"Arial"),  // of the system
          font(u"Arial"),  // of the device
          placeholder,     // the colors of the device
          font(u"Courier New"),
          font(u"Arial"),  // of dialogs
          placeholder,     // brush and pen that the program colors itself
          placeholder};
}

}  // namespace

GdiObjectTable::GdiObjectTable() {
  // They never change: all pictures share them.
  static const std::vector<Object> stock_objects = MakeStockObjects();
  for (uint32_t i = 0; i < stock_objects.size(); ++i) objects_[kFirstStockObject + i] = stock_objects[i];
}

GdiObjectTable::Object GdiObjectTable::Find(uint32_t number) const {
  auto object = objects_.find(number);
  return object == objects_.end() ? nullptr : object->second;
}

void GdiObjectTable::StoreInFreePlace(Object object) {
  const uint32_t place = free_places_.empty() ? next_place_ : std::min(next_place_, *free_places_.begin());
  if (place >= place_count_) {
    throw InvalidOperationException("The metafile creates more than the " + std::to_string(place_count_) +
                                    " objects that it has announced.");
  }
  objects_[place] = std::move(object);
  free_places_.erase(place);
  if (place == next_place_) ++next_place_;
}

void GdiObjectTable::Remove(uint32_t number) {
  if (number >= kFirstStockObject) return;
  objects_[number] = nullptr;
  free_places_.insert(number);
  while (objects_.contains(place_count_)) ++place_count_;
}

}  // namespace tavix
