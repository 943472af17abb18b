#pragma once

namespace tavix {

// What records create under a number and select later: pens, brushes, fonts, regions, palettes. Objects never change,
// so whoever selected one keeps it, also when a record deletes it.
class GdiObject {
 public:
  virtual ~GdiObject() = default;

 protected:
  GdiObject() = default;
  GdiObject(const GdiObject&) = default;
  GdiObject& operator=(const GdiObject&) = default;
};

// Takes a number and draws nothing: palettes, since every color is drawn as it is.
class GdiPlaceholder : public GdiObject {};

}  // namespace tavix
