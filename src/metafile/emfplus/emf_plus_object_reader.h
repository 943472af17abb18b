#pragma once

#include <cstdint>
#include <span>

#include "metafile/common/playback_context.h"
#include "metafile/emfplus/emf_plus_objects.h"

namespace tavix {

enum class EmfPlusObjectType : int32_t {
  Brush = 1,
  Pen = 2,
  Path = 3,
  Region = 4,
  Image = 5,
  Font = 6,
  StringFormat = 7
};

// Makes an object of the data of its records; nothing for types that no record draws with. Throws when the data makes
// no sense.
EmfPlusObject ReadEmfPlusObject(EmfPlusObjectType type, std::span<const uint8_t> data, const EmfPlusUnits& units,
                                PlaybackContext& context);

}  // namespace tavix
