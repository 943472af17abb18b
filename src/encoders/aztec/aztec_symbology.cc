#include "encoders/aztec/aztec_symbology.h"

#include "encoders/aztec/aztec_encoder.h"

namespace tavix {

std::string AztecSymbology::Encode(const std::u16string& text) {
  return AztecEncoder::Encode(ToByteText(text), Context().AztecErrorCorrection, Context().AztecLayers);
}

}  // namespace tavix
