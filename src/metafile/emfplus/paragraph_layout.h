#pragma once

#include <memory>

#include "metafile/emfplus/layout_request.h"
#include "metafile/scene/drawing_element.h"

namespace tavix {

// The lines of a text in the coordinates of its box. Characters that the font lacks come from other installed fonts.
std::shared_ptr<GroupElement> LayOutParagraph(const LayoutRequest& request);

}  // namespace tavix
