/*
 * Copies a picture through ElementEditor and runs the effects, in list order, on each new path and
 * text and on a clone of each bitmap. Once keeps one result per original, so what stands in
 * several places goes through the effects a single time.
 */
#include "metafile/scene/element_effects.h"

#include <algorithm>

#include "base/exception.h"
#include "graphics/formats/embedded_image.h"
#include "metafile/scene/element_editor.h"
#include "metafile/scene/text_element.h"

namespace tavix {

namespace {

class EffectApplier : public ElementEditor {
 public:
  explicit EffectApplier(const std::vector<std::shared_ptr<ElementEffect>>& effects) : effects_(effects) {}

 private:
  Element EditPath(const PathElement& path) override {
    auto changed = std::make_shared<PathElement>(path);
    for (const auto& effect : effects_) effect->ApplyToPath(*changed);
    return changed;
  }

  Element EditText(const TextElement& text) override {
    auto changed = std::make_shared<TextElement>(text);
    for (const auto& effect : effects_) effect->ApplyToText(*changed);
    return changed;
  }

  Element EditImage(const ImageElement& image) override {
    return std::make_shared<ImageElement>(
        Once(image.Image, [this](const canvas::Bitmap& pixels) { return EditPixels(pixels); }), image.Destination);
  }

  std::shared_ptr<const canvas::Bitmap> EditPixels(const canvas::Bitmap& pixels) {
    try {
      // Effects write into the clone, so when one throws halfway the half-changed pixels are
      // dropped and the original keeps its own.
      auto changed = std::make_shared<canvas::Bitmap>(pixels.Clone());
      for (const auto& effect : effects_) effect->ApplyToImage(*changed);
      return changed;
    } catch (const Exception&) {
      // Once stores this result too, so a bitmap that failed is not tried again in its other
      // places.
      return EmbeddedImage::GetPlaceholder();
    }
  }

  const std::vector<std::shared_ptr<ElementEffect>>& effects_;
};

}  // namespace

std::shared_ptr<const GroupElement> ApplyEffects(const std::shared_ptr<const GroupElement>& picture,
                                                 const std::vector<std::shared_ptr<ElementEffect>>& effects) {
  // Checked before any effect runs, since the loops above call the effects without a null test.
  if (std::ranges::count(effects, nullptr) > 0) throw ArgumentNullException("An effect is missing.");
  return EffectApplier(effects).Edit(picture);
}

}  // namespace tavix
